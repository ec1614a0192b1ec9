#pragma once
#include "engine/math/Fields.hpp"
#include "engine/ui/Element.hpp"
#include "engine/ui/events/Signal.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace engine {

/// Lets the player drag a long content through a window. The window is its first child, the content that one's first
/// child. A drag goes on when the finger leaves, and springs back at the ends.
class ScrollView : public Component, public UiEventHandler {
 public:
  FIELDS(ScrollView)
  FIELD(bool, horizontal, true);
  FIELD(bool, vertical, true);
  FIELD(bool, elastic, true);
  FIELD(bool, inertia, true);

  Signal<Vec2> onValueChanged;  ///< the position, whenever the content has moved

  Element* Viewport() const;
  Element* Content() const;
  /// How much lies behind, 0 to 1: 0 is the left or lower end. A content that fits is at 0 and 1.
  Vec2 Position() const;
  void SetPosition(Vec2 position);
  void Stop() { speed_ = moved_ = {}; }

  void Disable() override { dragged_ = false; }

  void AfterFrame() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

 protected:
  /// Where the content begins and ends, seen from the beginning of the window: from the left, or from the top.
  struct Span {
    float begin = 0, end = 0, room = 0;
  };
  Span SpanOf(float Vec2::*axis) const;
  void Shift(float Vec2::*axis, float distance);  ///< towards the end
  /// How far it would have to be shifted to stand within its ends.
  virtual float Overshoot(float Vec2::*axis) const;
  bool Scrolls(float Vec2::*axis) const { return axis == &Vec2::x ? horizontal : vertical; }

 private:
  float UnitsOf(float pixels) const;
  void Drag(Vec2 pixels);
  void Turn(Vec2 notches);
  void MeasureSpeed();
  Vec2 speed_;  ///< units a second, towards the ends
  Vec2 moved_;  ///< units that it was dragged in this frame
  Vec2 last_;   ///< where the content was when listeners were told
  bool dragged_ = false;
};

/// The same under the other name that screens use.
class ScrollRect : public ScrollView {
 public:
  FIELDS_FROM(ScrollRect, ScrollView)
};

}  // namespace engine
