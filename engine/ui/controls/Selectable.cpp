#include "engine/ui/controls/Selectable.hpp"

#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Element.hpp"

namespace engine {

void Selectable::Enable() {
  if (!interactable) SetInteractable(false);
}

void Selectable::Disable() {
  SetPressed(false);
}

void Selectable::SetInteractable(bool on) {
  interactable = on;
  constexpr float kFaded = 0.42f;
  Element* element = GetObject().Get<Element>();
  if (element && fadesWhenOff) element->opacity = on ? 1 : kFaded;
  if (!on) SetPressed(false);
}

bool Selectable::IsInteractable() const {
  return interactable && IsOn() && engine::IsInteractable(GetObject());
}

void Selectable::SetPressed(bool pressed) {
  if (pressed_ == pressed) return;
  pressed_ = pressed;
  if (pressLook) ShowPress(pressed);
}

void Selectable::ShowPress(bool pressed) {
  constexpr float kZoom = 0.97f, kBrightness = 0.78f, kReleaseTime = 0.15f;
  Element* element = GetObject().Get<Element>();
  Tweens* tweens = GetWorld().FindService<Tweens>();
  if (!element) return;
  if (tweens) tweens->Stop(release_);
  if (pressed || !tweens) {
    element->zoom = pressed ? kZoom : 1;
    element->brightness = pressed ? kBrightness : 1;
  } else {
    release_ = tweens->Play(Change<&Element::zoom>(*element, 1, kReleaseTime, Ease::OutSine)
                                .With(Change<&Element::brightness>(*element, 1, kReleaseTime, Ease::OutSine)));
  }
}

UiEventKinds Selectable::Handled() const {
  return {UiEventKind::Down, UiEventKind::Up, UiEventKind::Select, UiEventKind::Deselect};
}

void Selectable::Handle(UiEventKind kind, UiEvent&) {
  if (kind == UiEventKind::Down && IsInteractable()) SetPressed(true);
  if (kind == UiEventKind::Up) SetPressed(false);
}

}  // namespace engine
