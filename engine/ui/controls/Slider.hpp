#pragma once
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

/// A value that the player drags, presses or steps to with the arrows.
class Slider : public Selectable {
 public:
  FIELDS_FROM(Slider, Selectable)
  FIELD(float, value);  ///< read it; change it by Set
  FIELD(float, minValue);
  FIELD(float, maxValue, 1);
  FIELD(bool, wholeNumbers);
  FIELD(bool, vertical);
  FIELD(Ref<Object>, fill);    ///< reaches from the beginning to the value
  FIELD(Ref<Object>, handle);  ///< stands at the value; both are placed by anchors in their parent

  Signal<float> onValueChanged;

  void Set(float value);  ///< within its limits; tells the listeners when that is a change
  void SetWithoutNotify(float value);
  float Share() const;  ///< of the way, 0 to 1

  void Enable() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

 private:
  float Fitted(float value) const;
  void Show() const;
  void Follow(Vec2 screenPoint);
};

}  // namespace engine
