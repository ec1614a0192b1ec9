/*
 * Keeps a value within its limits and shows it by moving the anchors of the fill and the handle.
 * Pointer and key input end in Set, which clamps, stores, updates the visuals and then notifies;
 * SetWithoutNotify does the same without the signal.
 */
#include "engine/ui/controls/Slider.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/ui/elements/Element.hpp"

namespace engine {

float Slider::NormalizedValue() const {
  return InverseLerp(minValue, maxValue, value);
}

float Slider::Clamped(float newValue) const {
  // The limits are sorted because std::clamp needs them in order, which lets a slider run from a
  // high minValue to a low maxValue.
  const float clamped = std::clamp(newValue, std::min(minValue, maxValue), std::max(minValue, maxValue));
  return wholeNumbers ? std::nearbyint(clamped) : clamped;
}

void Slider::Set(float newValue) {
  const float clamped = Clamped(newValue);
  // Compared after clamping, so pushing against an end doesn't notify again.
  if (clamped == value) return;
  SetWithoutNotify(clamped);
  onValueChanged(clamped);
}

void Slider::SetWithoutNotify(float newValue) {
  value = Clamped(newValue);
  UpdateVisuals();
}

void Slider::UpdateVisuals() const {
  float Vec2::*axis = vertical ? &Vec2::y : &Vec2::x;
  if (Element* element = fill ? fill->Get<Element>() : nullptr) {
    // Anchors are fractions of the parent: with limits 0 and 200, a value of 50 makes the fill
    // span 0 to 0.25 and puts both handle anchors at 0.25.
    element->anchorMin.*axis = 0;
    element->anchorMax.*axis = NormalizedValue();
  }
  if (Element* element = handle ? handle->Get<Element>() : nullptr)
    element->anchorMin.*axis = element->anchorMax.*axis = NormalizedValue();
}

void Slider::Enable() {
  Selectable::Enable();
  UpdateVisuals();
}

void Slider::SetFromPointer(Vec2 screenPoint) {
  // The handle travels within its parent, which may be shorter than the slider.
  const Object* track = handle && handle->Parent() ? handle->Parent() : &GetObject();
  const Element* element = track->Get<Element>();
  if (!element) return;
  const Vec3 local = track->ToLocal({screenPoint.x, screenPoint.y, 0});
  const Rect rect = element->LocalRect();
  // The rectangle is relative to the pivot. On a track 200 wide with a centred pivot, local x = 50
  // gives (50 + 100) / 200 = 0.75. Set clamps points beyond the ends.
  const float fraction = vertical ? (local.y - rect.y) / rect.height : (local.x - rect.x) / rect.width;
  Set(Lerp(minValue, maxValue, fraction));
}

UiEventKinds Slider::Handled() const {
  return Selectable::Handled() |
         UiEventKinds{UiEventKind::BeginDrag, UiEventKind::Drag, UiEventKind::EndDrag, UiEventKind::Move};
}

void Slider::Handle(UiEventKind kind, UiEvent& event) {
  // Runs before the check so that an Up still ends the press on a disabled slider.
  Selectable::Handle(kind, event);
  if (!IsInteractable()) return;
  if (kind == UiEventKind::Down || kind == UiEventKind::Drag) SetFromPointer(event.position);
  if (kind == UiEventKind::Move) {
    constexpr float kKeySteps = 10;
    const float direction = vertical ? event.delta.y : event.delta.x;
    // One key step is a tenth of the range, 0.5 for limits 0 and 5, or exactly 1 with
    // wholeNumbers.
    Set(value + direction * (wholeNumbers ? 1 : (maxValue - minValue) / kKeySteps));
  }
}

}  // namespace engine
