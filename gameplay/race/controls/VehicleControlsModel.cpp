#include "gameplay/race/controls/VehicleControlsModel.hpp"

#include "engine/input/Input.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

using engine::Key;

// ---- VehicleControlsButton ----

void VehicleControlsButton::Wake() {
  button_ = GetObject().Get<engine::Button>();
  Press(false);
}

void VehicleControlsButton::Press(bool pressing) {
  IsPressing = pressing;
  GetObject().Get<engine::Element>()->ink = pressing ? pressingColor : normalColor;
  if (engine::Image* plate = GetObject().Get<engine::Image>()) plate->color = pressing ? pressingPlate : normalPlate;
}

void VehicleControlsButton::Release() {
  Press(false);
  InputValue = 0;
}

void VehicleControlsButton::Frame() {
  if (button_ && !button_->IsInteractable()) return Release();
  const vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  static const vehicle_sim::QVC_Resources kDefaults;
  const vehicle_sim::QVC_Resources& kit = car && car->kit ? *car->kit->resources : kDefaults;
  const float rate = IsPressing ? kit.uiButtonPressSensitivity : -kit.uiButtonReleaseSensitivity;
  InputValue = engine::Clamp01(InputValue + rate * GetWorld().Delta());
}

// ---- VehicleControlsModel ----

namespace {

struct Source {
  engine::Ref<VehicleControlsButton> button;  ///< counts fully until its ramp has come down
  float weight = 1;
};

float Merge(std::initializer_list<Source> buttons, Key key, Key pad) {
  if (!RaceSceneModel::Instance().EnableVehicleControl) return 0;
  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  float sum = input.IsHeld(key) + input.Value(pad);
  for (const Source& source : buttons)
    if (source.button && source.button->InputValue > 0) sum += source.weight;
  return engine::Clamp01(sum);
}

}  // namespace

float VehicleControlsModel::ThrottleInput() const {
  return Merge({{heavyThrottleButton}, {lightThrottleButton, 0.5f}}, Key::UpArrow, Key::PadRightTrigger);
}
float VehicleControlsModel::BrakeInput() const {
  return Merge({{heavyBrakeButton}, {lightBrakeButton, 0.5f}}, Key::DownArrow, Key::PadLeftTrigger);
}
float VehicleControlsModel::LeftInput() const {
  return Merge({{leftButton}}, Key::LeftArrow, Key::LeftStickLeft);
}
float VehicleControlsModel::RightInput() const {
  return Merge({{rightButton}}, Key::RightArrow, Key::LeftStickRight);
}
float VehicleControlsModel::HandBrakeInput() const {
  if (RaceSceneModel::Instance().CurrentState == RaceSceneState::Ready) return 1;
  return Merge({{handBrakeButton}}, Key::Space, Key::PadB);
}
float VehicleControlsModel::BoostInput() const {
  const vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  return car && !car->qvcVS.useNOS ? 0 : Merge({{boostButton}}, Key::LeftControl, Key::PadA);
}

}  // namespace gameplay
