/*
 * Keeps the pressed state of a control and turns it into zoom, brightness and opacity on the
 * object's Element, with amounts read from the theme. Pointer events, SetInteractable and Disable
 * all go through SetPressed, which calls ShowPress on a real change.
 */
#include "engine/ui/controls/Selectable.hpp"

#include "engine/objects/Templates.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Element.hpp"

namespace engine {

namespace {

/// A numeric constant of the theme, or `fallback` without one.
float ThemeValue(const Component& control, std::string_view name, float fallback) {
  const World* world = control.GetObject().GetWorld();
  Templates* templates = world ? world->FindService<Templates>() : nullptr;
  const Value* value = templates ? templates->Theme().Find(name) : nullptr;
  // The value is read into `fallback`, a by-value copy, so the caller's default comes back when
  // the world, the service or the entry is missing.
  Report unused;
  Loader loader{unused};
  if (value) Codec<float>::Read(*value, fallback, loader);
  return fallback;
}

}  // namespace

void Selectable::Enable() {
  // Just the disabled state is applied here, so an interactable control keeps the opacity it was
  // given.
  if (!interactable) SetInteractable(false);
}

void Selectable::Disable() {
  SetPressed(false);
}

void Selectable::SetInteractable(bool on) {
  interactable = on;
  Element* element = GetObject().Get<Element>();
  if (element && fadesWhenOff) element->opacity = on ? 1 : ThemeValue(*this, "offOpacity", 1);
  if (!on) SetPressed(false);
}

bool Selectable::IsInteractable() const {
  // The qualifier is needed because this member hides the free function of the same name, which
  // checks the CanvasGroups.
  return interactable && IsOn() && engine::IsInteractable(GetObject());
}

void Selectable::SetPressed(bool pressed) {
  if (pressed_ == pressed) return;
  pressed_ = pressed;
  if (pressLook) ShowPress(pressed);
}

void Selectable::ShowPress(bool pressed) {
  Element* element = GetObject().Get<Element>();
  Tweens* tweens = GetWorld().FindService<Tweens>();
  if (!element) return;
  // A release still running would go on writing zoom and brightness over the values set below.
  if (tweens) tweens->Stop(release_);
  // A press shows at once and a release is animated back to 1. Without Tweens, the release is
  // immediate too.
  if (pressed || !tweens) {
    element->zoom = pressed ? ThemeValue(*this, "pressZoom", 1) : 1;
    element->brightness = pressed ? ThemeValue(*this, "pressBrightness", 1) : 1;
  } else {
    const float seconds = ThemeValue(*this, "releaseTime", 0);
    release_ = tweens->Play(Change<&Element::zoom>(*element, 1, seconds, Ease::OutSine)
                                .With(Change<&Element::brightness>(*element, 1, seconds, Ease::OutSine)));
  }
}

UiEventKinds Selectable::Handled() const {
  return {UiEventKind::Down, UiEventKind::Up, UiEventKind::Select, UiEventKind::Deselect};
}

void Selectable::Handle(UiEventKind kind, UiEvent&) {
  if (kind == UiEventKind::Down && IsInteractable()) SetPressed(true);
  // Not tied to IsInteractable, so a control whose CanvasGroup was disabled during the press is
  // still released.
  if (kind == UiEventKind::Up) SetPressed(false);
}

}  // namespace engine
