#pragma once
#include <functional>

#include "engine/ui/controls/Button.hpp"

namespace framework {

/// Adds the click sound and the press animation to all buttons and toggles below the root, so that templates needn't.
/// Controls with `pressLook: false`, such as pedals, are skipped.
void AddButtonEffects(engine::Object& root);

/// The default press animation: the button shrinks and darkens, small ones more than large ones.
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

/// Plays the click sound when a button is clicked or a toggle is switched on.
class ButtonSound : public engine::Component {
 public:
  FIELDS(ButtonSound)
  void Wake() override;
  void PlayButtonSound();
  void PlayToggleSound(bool isOn);

  /// Observes every click; for traces.
  static inline std::function<void(const engine::Button& button)> onClick;

 private:
  bool lastStateIsOn_ = false;
};

}  // namespace framework
