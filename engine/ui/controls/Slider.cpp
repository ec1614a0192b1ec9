#include "engine/ui/controls/Slider.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/ui/Element.hpp"

namespace engine {

float Slider::Share() const {
  return InverseLerp(minValue, maxValue, value);
}

float Slider::Fitted(float wanted) const {
  const float fitted = std::clamp(wanted, std::min(minValue, maxValue), std::max(minValue, maxValue));
  return wholeNumbers ? std::nearbyint(fitted) : fitted;
}

void Slider::Set(float wanted) {
  const float fitted = Fitted(wanted);
  if (fitted == value) return;
  SetWithoutNotify(fitted);
  onValueChanged(fitted);
}

void Slider::SetWithoutNotify(float wanted) {
  value = Fitted(wanted);
  Show();
}

void Slider::Show() const {
  float Vec2::*axis = vertical ? &Vec2::y : &Vec2::x;
  if (Element* element = fill ? fill->Get<Element>() : nullptr) {
    element->anchorMin.*axis = 0;
    element->anchorMax.*axis = Share();
  }
  if (Element* element = handle ? handle->Get<Element>() : nullptr)
    element->anchorMin.*axis = element->anchorMax.*axis = Share();
}

void Slider::Enable() {
  Selectable::Enable();
  Show();
}

void Slider::Follow(Vec2 screenPoint) {
  // The handle's way is that of its parent, which may be shorter than the slider.
  const Object* way = handle && handle->Parent() ? handle->Parent() : &GetObject();
  const Element* element = way->Get<Element>();
  if (!element) return;
  const Vec3 at = way->ToLocal({screenPoint.x, screenPoint.y, 0});
  const Rect rect = element->LocalRect();
  const float share = vertical ? (at.y - rect.y) / rect.height : (at.x - rect.x) / rect.width;
  Set(Lerp(minValue, maxValue, share));
}

UiEventKinds Slider::Handled() const {
  return Selectable::Handled() |
         UiEventKinds{UiEventKind::BeginDrag, UiEventKind::Drag, UiEventKind::EndDrag, UiEventKind::Move};
}

void Slider::Handle(UiEventKind kind, UiEvent& event) {
  Selectable::Handle(kind, event);
  if (!IsInteractable()) return;
  if (kind == UiEventKind::Down || kind == UiEventKind::Drag) Follow(event.position);
  if (kind == UiEventKind::Move) {
    const float way = vertical ? event.delta.y : event.delta.x;
    Set(value + way * (wholeNumbers ? 1 : (maxValue - minValue) / 10));
  }
}

}  // namespace engine
