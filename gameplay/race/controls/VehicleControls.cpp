#include "gameplay/race/controls/VehicleControls.hpp"

#include <array>

#include "engine/input/Input.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

using engine::Key;
using vehicle_sim::QVC_Main;

// ---- VehicleControlsPanel ----

VehicleControlsPanel::VehicleControlsPanel(VehicleControlsModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::ViewLayer}), module_(module) {}

/// Shows the boost button and its key hints for cars that have boost, as soon as there is a car. Ends with the panel.
static engine::Task ShowBoostControls(std::array<engine::Object*, 3> controls) {
  const auto car = [] { return RaceSceneModel::Instance().PlayerQVCMain.Get(); };
  co_await engine::Until([car] { return car() != nullptr; });
  for (engine::Object* control : controls) control->SetActive(car()->qvcVS.useNOS);
}

void VehicleControlsPanel::Awake() {
  hintColor_ = reactiveHintText->ShownColor();
  VehicleControlsModel& model = VehicleControlsModel::Instance();
  model.leftButton = *turnLeftButton;
  model.rightButton = *turnRightButton;
  model.lightThrottleButton = *lightThrottleButton;
  model.heavyThrottleButton = *heavyThrottleButton;
  model.lightBrakeButton = *lightBrakeButton;
  model.heavyBrakeButton = *heavyBrakeButton;
  model.boostButton = *boostButton;
  model.handBrakeButton = *handBrakeButton;
  OnClick(shiftUpButton, [this] { module_.OnGearUpClick(); });
  OnClick(shiftDownButton, [this] { module_.OnGearDownClick(); });
  OnClick(reactiveButton, [this] { module_.OnReactiveTouchButtonClick(); });
  Run(ShowBoostControls({&boostButton->GetObject(), keyboardBoostHint.Get(), gamepadBoostHint.Get()}));
}

void VehicleControlsPanel::Update(float /*deltaTime*/) {
  constexpr float kGridDistance = 0.03f;  // km
  const VehicleOdometerPart* odometer = RaceSceneModel::Instance().OdometerPart.Get();
  const bool isOnGrid = odometer && odometer->OdometerKM < kGridDistance;
  const InputStatus device = SettingModel::Instance().CurrentInputStatus;
  keyboardHints->SetActive(isOnGrid && device == InputStatus::KeyboardAndMouse);
  gamepadHints->SetActive(isOnGrid && device == InputStatus::Controller);
}

void VehicleControlsPanel::RefreshPanel(const framework::MessageParams&) {
  const bool hidden = module_.DisableTouchButtonDisplay;
  const bool wasHidden = reactiveButton->GetObject().IsActiveSelf();
  if (hidden && !wasHidden) {
    framework::GameWorld().Get<engine::Tweens>().Stop(hintDisappearTweener_);
    reactiveHintText->color = hintColor_;
    hintDisappearTweener_ = Play(engine::Tween().Wait(2).Then(
        engine::Change<&engine::Text::color>(*reactiveHintText, engine::Color{1, 1, 1, 0}, 1)));
  }
  leftGridTransform->SetActive(!hidden);
  rightGridTransform->SetActive(!hidden);
  reactiveButton->GetObject().SetActive(hidden);
}

// ---- VehicleControlsModule ----

void VehicleControlsModule::Update(float deltaTime) {
  PanelModule::Update(deltaTime);
  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  if (DisableTouchButtonDisplay || !input.Touches().empty()) return;
  for (int key = static_cast<int>(Key::PadA); key <= static_cast<int>(Key::LeftStickRight); ++key)
    DisableTouchButtonDisplay = DisableTouchButtonDisplay || input.IsHeld(static_cast<Key>(key));
  if (IsPanelOpen())  // in the menus these keys only navigate
    for (const Key key : {Key::UpArrow, Key::DownArrow, Key::LeftArrow, Key::RightArrow, Key::Space, Key::LeftControl})
      DisableTouchButtonDisplay = DisableTouchButtonDisplay || input.IsHeld(key);
  if (DisableTouchButtonDisplay) RefreshPanel({});
}

void VehicleControlsModule::OnReactiveTouchButtonClick() {
  DisableTouchButtonDisplay = false;
  RefreshPanel({});
}

void VehicleControlsModule::ShiftGear(void (QVC_Main::*shift)()) {
  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (race.CurrentState != RaceSceneState::Racing || !race.PlayerQVCMain) return;
  if (race.PlayerQVCMain->automaticGear) race.PlayerQVCMain->ToggleAutomaticGear();
  framework::Send(framework::ModuleMessageID::AutoGearStateChanged);
  (*race.PlayerQVCMain.*shift)();
}

}  // namespace gameplay
