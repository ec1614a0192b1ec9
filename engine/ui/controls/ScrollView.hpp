#pragma once
#include "engine/math/Fields.hpp"
#include "engine/ui/elements/Element.hpp"
#include "engine/ui/events/Signal.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace engine {

/// Scrolls content inside a viewport by drag or wheel, with inertia and elastic overscroll. The viewport is its first
/// child, and the content is the viewport's first child.
class ScrollView : public Component, public UiEventHandler {
 public:
  FIELDS(ScrollView)
  FIELD(bool, horizontal, true);
  FIELD(bool, vertical, true);
  FIELD(bool, elastic, true);
  FIELD(bool, inertia, true);

  Signal<Vec2> onValueChanged;  ///< gets Position() whenever the content moves

  Element* Viewport() const;
  Element* Content() const;
  /// The normalized scroll position: 0 is the left or bottom end. Content that fits gives (0, 1).
  Vec2 Position() const;
  void SetPosition(Vec2 position);
  void Stop() { velocity_ = dragDelta_ = {}; }

  void Disable() override { dragging_ = false; }

  void AfterFrame() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

 protected:
  /// The content's extent along one axis, measured from the viewport's left or top edge.
  struct Span {
    float begin = 0;
    float end = 0;
    float viewportSize = 0;
  };
  Span SpanOf(float Vec2::*axis) const;
  void Shift(float Vec2::*axis, float distance);  ///< positive: right or down
  /// The shift that would bring the content back within its limits.
  virtual float Overshoot(float Vec2::*axis) const;
  bool Scrolls(float Vec2::*axis) const { return axis == &Vec2::x ? horizontal : vertical; }

 private:
  float PixelsToUnits(float pixels) const;
  void Drag(Vec2 pixels);
  void ScrollByWheel(Vec2 notches);
  void UpdateVelocity();
  Vec2 velocity_;      ///< units per second, right and down
  Vec2 dragDelta_;     ///< units dragged in this frame
  Vec2 lastPosition_;  ///< content position at the last onValueChanged
  bool dragging_ = false;
};

/// An alias that screens use.
class ScrollRect : public ScrollView {
 public:
  FIELDS_FROM(ScrollRect, ScrollView)
};

}  // namespace engine
