#pragma once
#include "engine/tween/Tweens.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace framework {

/// Ordinary buttons shrink under the finger: small ones more than large ones.
class CommonButtonEffect : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(CommonButtonEffect)
  FIELD(float, _downScale, 0.85f);
  FIELD(float, _downDuration, 0.1f);  ///< s
  FIELD(float, _upDuration, 0.1f);    ///< s

  void Start() override;
  void Disable() override;
  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Down, engine::UiEventKind::Up}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;

 private:
  engine::Playing running_;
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
