/*
 * Works out the driving inputs from touch buttons, tilt, keyboard and gamepad at the moment they
 * are asked for. Each button ramps its own InputValue in Frame, and Merge adds the buttons to the
 * key and pad values and limits the sum to 1. Left and right also take in the tilt. Commands go
 * another way: KeysOf names their keys, WasPressed looks for a fresh press and WasGiven also heeds
 * screens in front.
 */
#include "gameplay/race/controls/VehicleControlsModel.hpp"

#include "engine/input/Input.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

using engine::Key;

/// Those of the player's car.
static const vehicle_sim::QVC_Resources& KitSettings() {
  const vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  static const vehicle_sim::QVC_Resources kDefaults;
  // The defaults keep the buttons ramping while there is no car or it has no kit.
  return car && car->kit ? *car->kit->resources : kDefaults;
}

// ---- VehicleControlsButton ----

void VehicleControlsButton::Wake() {
  button_ = GetObject().Get<engine::Button>();
  Press(false);
}

// This changes only the flag and the colours; InputValue follows in Frame. The object must have an
// Element, while the Image is optional.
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
  // With a press sensitivity of 5 and frames of 0.02, the value rises by 0.1 a frame and is full
  // after ten.
  const float rate = IsPressing ? KitSettings().uiButtonPressSensitivity : -KitSettings().uiButtonReleaseSensitivity;
  InputValue = engine::Clamp01(InputValue + rate * GetWorld().Delta());
}

// ---- VehicleControlsModel ----

namespace {

struct Source {
  engine::Ref<VehicleControlsButton> button;  ///< counts fully until its ramp has come down
  float weight = 1;
};

// The pad counts by its analog value, a key as 1 and a button by its weight. A trigger at 0.3 with
// the light throttle gives 0.8; with the up arrow as well, 1.8 is cut to 1. A text field silences
// the key but not the pad.
float Merge(std::initializer_list<Source> buttons, Key key, Key pad) {
  if (!RaceSceneModel::Instance().EnableVehicleControl) return 0;
  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  float sum = input.Value(pad);
  if (input.IsHeld(key) && !input.textField) sum += 1;
  for (const Source& source : buttons)
    if (source.button && source.button->InputValue > 0) sum += source.weight;
  return engine::Clamp01(sum);
}

/// To the right, -1 to 1.
float TiltSteering() {
  constexpr float kLockPerSensitivity = 8;  // with the usual sensitivity, 18 degrees are full lock
  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.EnableVehicleControl || !VehicleControlsModel::Instance().SteersByTilt) return 0;
  const float roll = framework::GameWorld().Get<engine::Input>().acceleration.x;
  // At a sensitivity of 0.4, a sideways acceleration of 0.2 gives 0.2 * 0.4 * 8 = 0.64 to the
  // right.
  return std::clamp(roll * KitSettings().gyroSteerSensitivity * kLockPerSensitivity, -1.0f, 1.0f);
}

struct CommandKeys {
  Key key;
  Key pad;
};

CommandKeys KeysOf(RaceCommand command) {
  switch (command) {
    case RaceCommand::ResetVehicle: return {Key::R, Key::PadX};
    case RaceCommand::ChangeView: return {Key::C, Key::PadY};
    case RaceCommand::Options: return {Key::Tab, Key::PadBack};
    case RaceCommand::GearUp: return {Key::W, Key::PadRightBumper};
    case RaceCommand::GearDown: return {Key::S, Key::PadLeftBumper};
  }
  return {};
}

}  // namespace

float VehicleControlsModel::ThrottleInput() const {
  return Merge({{heavyThrottleButton}, {lightThrottleButton, 0.5f}}, Key::UpArrow, Key::PadRightTrigger);
}
float VehicleControlsModel::BrakeInput() const {
  return Merge({{heavyBrakeButton}, {lightBrakeButton, 0.5f}}, Key::DownArrow, Key::PadLeftTrigger);
}
float VehicleControlsModel::LeftInput() const {
  // Tilt is signed, so it is subtracted here and added in RightInput. A tilt of 0.64 alone gives
  // left 0 and right 0.64; with the left arrow held, left is 0.36.
  return engine::Clamp01(Merge({{leftButton}}, Key::LeftArrow, Key::LeftStickLeft) - TiltSteering());
}
float VehicleControlsModel::RightInput() const {
  return engine::Clamp01(Merge({{rightButton}}, Key::RightArrow, Key::LeftStickRight) + TiltSteering());
}
float VehicleControlsModel::HandBrakeInput() const {
  // This comes before Merge, so the brake holds in the Ready state even while vehicle control is
  // disabled.
  if (RaceSceneModel::Instance().CurrentState == RaceSceneState::Ready) return 1;
  return Merge({{handBrakeButton}}, Key::Space, PadButtonsAreTaken ? Key::None : Key::PadB);
}
float VehicleControlsModel::BoostInput() const {
  const vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  // Only a car that is there and has no boost blocks the input; without a car the sources still
  // count.
  if (car && !car->qvcVS.useNOS) return 0;
  return Merge({{boostButton}}, Key::LeftControl, PadButtonsAreTaken ? Key::None : Key::PadA);
}

bool VehicleControlsModel::WasPressed(RaceCommand command) const {
  if (RaceSceneModel::Instance().CurrentState != RaceSceneState::Racing) return false;
  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  const CommandKeys keys = KeysOf(command);
  return (input.WentDown(keys.key) && !input.textField) || input.WentDown(keys.pad);
}

bool VehicleControlsModel::WasGiven(RaceCommand command) const {
  return WasPressed(command) && !PhysicsDeviceInputManager::Instance().LeadsBack();
}

}  // namespace gameplay
