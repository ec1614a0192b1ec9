#pragma once
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

/// A value in a range, set by dragging, clicking or the arrow keys.
class Slider : public Selectable {
 public:
  FIELDS_FROM(Slider, Selectable)
  FIELD(float, value);  ///< read-only; use Set
  FIELD(float, minValue);
  FIELD(float, maxValue, 1);
  FIELD(bool, wholeNumbers);
  FIELD(bool, vertical);
  FIELD(Ref<Object>, fill);    ///< stretched from the start to the value
  FIELD(Ref<Object>, handle);  ///< moved to the value; both through their anchors

  Signal<float> onValueChanged;

  void Set(float value);  ///< clamps, and notifies listeners on a change
  void SetWithoutNotify(float value);
  float NormalizedValue() const;  ///< 0 to 1

  void Enable() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

 private:
  float Clamped(float value) const;
  void UpdateVisuals() const;
  void SetFromPointer(Vec2 screenPoint);
};

}  // namespace engine
