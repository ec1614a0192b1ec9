#pragma once
#include "engine/ui/events/UiEvent.hpp"

namespace framework {

/// Gives the buttons and toggles of a panel or entity their sound and their shrinking, so that no template has to.
/// Those with `pressLook: false`, as pedals are, stay as they are.
void AddButtonEffects(engine::Object& root);

/// Ordinary buttons shrink and darken under the finger: small ones more than large ones.
class CommonButtonEffect : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(CommonButtonEffect)
  FIELD(float, _downScale, 0.85f);
  FIELD(float, _downDuration, 0.1f);  ///< s
  FIELD(float, _upDuration, 0.1f);    ///< s

  void Disable() override;
  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Down, engine::UiEventKind::Up}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;

 private:
  engine::Task Zoom(float from, float to, float duration, float pressed);
};

/// Clicks of buttons, and of toggles that are switched on, can be heard.
class ButtonSound : public engine::Component {
 public:
  FIELDS(ButtonSound)
  void Wake() override;
  void PlayButtonSound();
  void PlayToggleSound(bool isOn);

 private:
  bool lastStateIsOn_ = false;
};

}  // namespace framework
