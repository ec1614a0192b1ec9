/*
 * Gives buttons and toggles a click sound and a press animation. AddButtonEffects attaches the
 * components; from then on CommonButtonEffect answers presses and releases with a Zoom task, and
 * ButtonSound listens to the control's own events. Clearing `pressLook` also marks a control as
 * done, so a second pass over the same tree skips it.
 */
#include "framework/effects/ButtonEffects.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "engine/ui/elements/Element.hpp"
#include "framework/effects/ButtonSlideFillEffect.hpp"
#include "framework/sound/AudioManager.hpp"

namespace framework {

using engine::Element;

void AddButtonEffects(engine::Object& root) {
  for (engine::Selectable* control : root.FindAll<engine::Selectable>(engine::Search::Children, true)) {
    engine::Object& object = control->GetObject();
    if (!control->pressLook || !(object.Get<engine::Button>() || object.Get<engine::Toggle>())) continue;
    object.GetOrAdd<ButtonSound>();
    // ButtonSlideFillEffect animates presses itself, so such a button gets just the sound.
    if (!object.Get<ButtonSlideFillEffect>()) object.GetOrAdd<CommonButtonEffect>();
    control->pressLook = false;
  }
}

void CommonButtonEffect::Disable() {
  StopTasks();
  // A stopped task would otherwise leave the button shrunken and dark when it is shown again.
  if (Element* element = GetObject().Get<Element>()) element->zoom = element->brightness = 1;
}

void CommonButtonEffect::Handle(engine::UiEventKind kind, engine::UiEvent&) {
  // Compared with width² + height²: 400 x 200 gives exactly 200000, which isn't above the limit,
  // so it still shrinks by _downScale.
  constexpr float kLargeDiagonalSquared = 200000;
  constexpr float kLargeScale = 0.95f;
  const Element& element = *GetObject().Get<Element>();
  const engine::Selectable* control = GetObject().Get<engine::Selectable>();
  // The size is read here rather than in Wake, because it is known only after layout.
  const float pressed = element.Size().SquaredLength() > kLargeDiagonalSquared ? kLargeScale : _downScale;
  // Two tasks at once would both write the zoom in every frame.
  StopTasks();
  // A press on a control that isn't interactable takes the second branch, which at most brings a
  // leftover zoom back to 1.
  if (kind == engine::UiEventKind::Down && (!control || control->IsInteractable()))
    Run(Zoom(1, pressed, _downDuration, pressed));
  else if (element.zoom != 1)
    Run(Zoom(element.zoom, 1, _upDuration, pressed));
}

engine::Task CommonButtonEffect::Zoom(float from, float to, float duration, float pressed) {
  constexpr float kPressedBrightness = 0.78f;
  Element* element = GetObject().Get<Element>();
  // The timer runs faster than the clock, so a duration of 0.1 s takes about 0.083 s.
  constexpr float kSpeed = 1.2f;
  for (float timer = 0;; timer += kSpeed * GetWorld().RealDelta()) {  // it runs while paused, too
    // With a duration of 0 the division is never reached and the end value applies at once.
    element->zoom = timer < duration ? engine::Lerp(from, to, timer / duration) : to;
    // Brightness follows the zoom: with `pressed` at 0.85, a zoom of 0.925 is halfway and gives
    // 0.89.
    element->brightness = engine::Lerp(1.0f, kPressedBrightness, engine::InverseLerp(1, pressed, element->zoom));
    if (timer >= duration) co_return;
    co_await engine::NextFrame();
  }
}

void ButtonSound::Wake() {
  if (engine::Button* button = GetObject().Get<engine::Button>())
    button->onClick.AddPersistent(
        [this, button] {
          if (onClick) onClick(*button);
          PlayButtonSound();
        },
        *this);
  if (engine::Toggle* toggle = GetObject().Get<engine::Toggle>()) {
    lastStateIsOn_ = toggle->isSet;
    toggle->onValueChanged.AddPersistent([this](bool isOn) { PlayToggleSound(isOn); }, *this);
  }
}

void ButtonSound::PlayButtonSound() {
  AudioManager::Instance().PlaySound(AudioPathConst::ButtonClick);
}

void ButtonSound::PlayToggleSound(bool isOn) {
  // Switching off is silent, and so is a repeated notification of the same state.
  if (isOn && !lastStateIsOn_) PlayButtonSound();
  lastStateIsOn_ = isOn;
}

}  // namespace framework
