#pragma once
#include "engine/input/Input.hpp"
#include "gameplay/base/device_input/InputComponents.hpp"

namespace gameplay {

/// Escape and the gamepad's menu button click its button. Space and B, which share these actions, drive the car.
class PauseInputComponent : public ClickInputComponent {
 public:
  FIELDS_FROM(PauseInputComponent, ClickInputComponent)
  PauseInputComponent() { bindings_ = {{Action::Cancel}, {Action::Menu}}; }

  bool CanHandle(Action /*action*/) override {
    const engine::Input& input = GetWorld().Get<engine::Input>();
    const bool isPauseKey = input.WentDown(engine::Key::Escape) || input.WentDown(engine::Key::PadMenu);
    return isPauseKey && ClickInputComponent::CanHandle(Action::Cancel);
  }
  void Handle(Action /*action*/) override { ClickInputComponent::Handle(Action::Cancel); }
};

}  // namespace gameplay
