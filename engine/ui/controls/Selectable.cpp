#include "engine/ui/controls/Selectable.hpp"

#include "engine/objects/Templates.hpp"
#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Element.hpp"

namespace engine {

namespace {

/// A number of the theme. Without one, controls don't change their look.
float Token(const Component& control, std::string_view name, float plain) {
  const World* world = control.GetObject().GetWorld();
  Templates* templates = world ? world->FindService<Templates>() : nullptr;
  const Value* token = templates ? templates->Theme().Find(name) : nullptr;
  Report unused;
  Loader loader{unused};
  if (token) Codec<float>::Read(*token, plain, loader);
  return plain;
}

}  // namespace

void Selectable::Enable() {
  if (!interactable) SetInteractable(false);
}

void Selectable::Disable() {
  SetPressed(false);
}

void Selectable::SetInteractable(bool on) {
  interactable = on;
  Element* element = GetObject().Get<Element>();
  if (element && fadesWhenOff) element->opacity = on ? 1 : Token(*this, "offOpacity", 1);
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
  Element* element = GetObject().Get<Element>();
  Tweens* tweens = GetWorld().FindService<Tweens>();
  if (!element) return;
  if (tweens) tweens->Stop(release_);
  if (pressed || !tweens) {
    element->zoom = pressed ? Token(*this, "pressZoom", 1) : 1;
    element->brightness = pressed ? Token(*this, "pressBrightness", 1) : 1;
  } else {
    const float seconds = Token(*this, "releaseTime", 0);
    release_ = tweens->Play(Change<&Element::zoom>(*element, 1, seconds, Ease::OutSine)
                                .With(Change<&Element::brightness>(*element, 1, seconds, Ease::OutSine)));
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
