#include "framework/effects/ButtonEffects.hpp"

#include "engine/objects/World.hpp"
#include "engine/ui/Element.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "framework/sound/AudioManager.hpp"

namespace framework {

using engine::Element;

void CommonButtonEffect::Start() {
  constexpr float kLarge = 200000, kLargeScale = 0.95f;
  const Element& element = *GetObject().Get<Element>();
  if (element.Size().SquaredLength() > kLarge) _downScale = kLargeScale;
  if (engine::Selectable* button = GetObject().Get<engine::Selectable>()) button->pressLook = false;
}

void CommonButtonEffect::Disable() {
  if (Element* element = GetObject().Get<Element>()) element->zoom = 1;
}

void CommonButtonEffect::Handle(engine::UiEventKind kind, engine::UiEvent&) {
  const bool down = kind == engine::UiEventKind::Down;
  engine::Tweens& tweens = GetWorld().Get<engine::Tweens>();
  tweens.Stop(running_);
  running_ = tweens.Play(engine::Change<&Element::zoom>(*GetObject().Get<Element>(), down ? _downScale : 1,
                                                        down ? _downDuration : _upDuration));
}

void ButtonSound::Wake() {
  if (engine::Button* button = GetObject().Get<engine::Button>())
    button->onClick.Add([this] { PlayButtonSound(); }, *this);
  if (engine::Toggle* toggle = GetObject().Get<engine::Toggle>()) {
    lastStateIsOn_ = toggle->isSet;
    toggle->onValueChanged.Add([this](bool isOn) { PlayToggleSound(isOn); }, *this);
  }
}

void ButtonSound::PlayButtonSound() {
  AudioManager::Instance().PlaySound(AudioPathConst::ButtonClick);
}

void ButtonSound::PlayToggleSound(bool isOn) {
  if (isOn && !lastStateIsOn_) PlayButtonSound();
  lastStateIsOn_ = isOn;
}

}  // namespace framework
