/*
 * Connects the on-screen race controls to the shared VehicleControlsModel and decides whether they
 * are shown or folded away. The panel hands its pedals and arrows to the model in Awake and then
 * redraws itself in Update from what the module answers. The module's Update first settles the
 * control setting and the player's own choice, then the model's flags, which depend on both, and
 * then passes on gear commands. Gear shifts from touch buttons, keys and gamepad all end in
 * ShiftGear.
 */
#include "gameplay/race/controls/VehicleControls.hpp"

#include <algorithm>
#include <array>

#include "engine/input/Input.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

using engine::Key;
using vehicle_sim::QVC_Main;

// ---- VehicleControlsPanel ----

VehicleControlsPanel::VehicleControlsPanel(VehicleControlsModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::ViewLayer}), module_(module) {}

/// Shows the boost button and its key hints for cars that have boost, as soon as there is a car. Ends with the panel.
static engine::Task ShowBoostControls(std::array<engine::Object*, 3> controls) {
  // The car is looked up again at each call, so no pointer to it is kept across the wait. The
  // array of controls comes by value because the task outlives the call in Awake.
  const auto car = [] { return RaceSceneModel::Instance().PlayerQVCMain.Get(); };
  co_await engine::Until([car] { return car() != nullptr; });
  for (engine::Object* control : controls) control->SetActive(car()->qvcVS.useNOS);
}

void VehicleControlsPanel::Awake() {
  // The colour is kept before any fade has run, because the fade leaves the text transparent and
  // RefreshPanel needs the original to start over.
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
  // That is 30 m: at 0.02 km on the odometer the hints can show, from 0.03 km on they are gone.
  // Without an odometer there are no hints either.
  constexpr float kGridDistance = 0.03f;  // km
  RefreshPanel({});
  const VehicleOdometerPart* odometer = RaceSceneModel::Instance().OdometerPart.Get();
  const bool showsHints = odometer && odometer->OdometerKM < kGridDistance && module_.DisableTouchButtonDisplay();
  const InputStatus device = module_.DrivingDevice();
  const bool hasManualGears = !SettingModel::Instance().Config.AutomaticGearShift;
  keyboardHints->SetActive(showsHints && device == InputStatus::KeyboardAndMouse);
  gamepadHints->SetActive(showsHints && device == InputStatus::Controller);
  keyboardGearHint->SetActive(hasManualGears);
  gamepadGearHint->SetActive(hasManualGears);
}

void VehicleControlsPanel::RefreshPanel(const framework::MessageParams&) {
  const bool hidden = module_.DisableTouchButtonDisplay();
  // The reactive button's own active state serves as the memory of the last refresh, so it must be
  // read before the last line of this method overwrites it.
  const bool wasHidden = reactiveButton->GetObject().IsActiveSelf();
  const bool tilts = VehicleControlsModel::Instance().SteersByTilt;
  turnLeftButton->GetObject().SetActive(!tilts);
  turnRightButton->GetObject().SetActive(!tilts);
  reactiveHintText->GetObject().SetActive(framework::GameWorld().Get<engine::Input>().hasTouchScreen);
  // Only the change from shown to folded starts the fade. Update calls this every frame, so
  // without the second condition the hint would be reset each time and never fade. A fade still
  // running from an earlier fold is stopped first, or two would work on the same colour.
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

void VehicleControlsModule::AddListener() {
  framework::Listen<&VehicleControlsModule::ForgetChoice>(framework::CoreMessageID::SceneExit, this);
}

/// It comes back whenever a menu has closed.
void VehicleControlsModule::OpenPanel(const framework::MessageParams& parameters) {
  // The flag is set even if neither A nor B is held. The next Update then clears it again.
  VehicleControlsModel::Instance().PadButtonsAreTaken = true;
  PanelModule::OpenPanel(parameters);
}

/// Whether a key or gamepad drives.
static bool IsDrivingKeyHeld(const engine::Input& input) {
  // This counts each key whose number lies from PadA to LeftStickRight, so it depends on the order
  // of the Key enumerators.
  for (int key = static_cast<int>(Key::PadA); key <= static_cast<int>(Key::LeftStickRight); ++key)
    if (input.IsHeld(static_cast<Key>(key))) return true;
  // These are the keyboard keys that VehicleControlsModel merges into driving inputs. The gear
  // keys W and S are not among them, so shifting by keyboard doesn't fold the touch controls.
  const Key keys[] = {Key::UpArrow, Key::DownArrow, Key::LeftArrow, Key::RightArrow, Key::Space, Key::LeftControl};
  return std::ranges::any_of(keys, [&input](Key key) { return input.IsHeld(key); });
}

void VehicleControlsModule::Update(float deltaTime) {
  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  const RaceControlType setting = SettingModel::Instance().Config.RaceControlType;
  // A changed setting drops the player's earlier choice, so that the new setting decides. This
  // comes before the key check, so a key held in the same frame still folds the controls.
  if (std::exchange(setting_, setting) != setting) ForgetChoice();
  if (IsPanelOpen() && input.Touches().empty() && IsDrivingKeyHeld(input)) isFoldedByPlayer_ = true;

  VehicleControlsModel& controls = VehicleControlsModel::Instance();
  // Both buttons must be up before either works the car again.
  if (!input.IsHeld(Key::PadA) && !input.IsHeld(Key::PadB)) controls.PadButtonsAreTaken = false;
  // Folding ends tilt steering too, and in the same frame, as the choice was settled above.
  controls.SteersByTilt = setting == RaceControlType::Gyro && input.HasAccelerometer() && !DisableTouchButtonDisplay();
  const vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  if (car && !car->automaticGear) {  // by accident, nobody should end up with manual gears
    if (controls.WasGiven(RaceCommand::GearUp)) OnGearUpClick();
    if (controls.WasGiven(RaceCommand::GearDown)) OnGearDownClick();
  }
  PanelModule::Update(deltaTime);
}

bool VehicleControlsModule::DisableTouchButtonDisplay() const {
  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  const bool isHandheld = input.hasTouchScreen || input.HasAccelerometer();
  const bool asksForTouch = setting_ == RaceControlType::TouchButton || setting_ == RaceControlType::Gyro;
  // The player's choice wins over the setting. Without one, a device with a touch screen and the
  // TouchButton setting shows the controls, while the Controller setting, or a device with neither
  // touch screen nor accelerometer, folds them.
  return isFoldedByPlayer_.value_or(!isHandheld || !asksForTouch);
}

InputStatus VehicleControlsModule::DrivingDevice() const {
  // The setting names the device only until the player has folded or unfolded the controls.
  if (!isFoldedByPlayer_ && setting_ == RaceControlType::Keyboard) return InputStatus::KeyboardAndMouse;
  if (!isFoldedByPlayer_ && setting_ == RaceControlType::Controller) return InputStatus::Controller;
  return SettingModel::Instance().CurrentInputStatus;
}

void VehicleControlsModule::OnReactiveTouchButtonClick() {
  // False is not the same as absent here: absent would let the setting decide, which could fold
  // the controls again.
  isFoldedByPlayer_ = false;
  RefreshPanel({});
}

void VehicleControlsModule::ShiftGear(void (QVC_Main::*shift)()) {
  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (race.CurrentState != RaceSceneState::Racing || !race.PlayerQVCMain) return;
  // The call is a toggle, so it is made only while the gearbox is automatic; otherwise every
  // second shift would turn automatic back on. A click on a shift button thus also switches to
  // manual gears, whereas key commands reach this point only when the gears are manual already.
  if (race.PlayerQVCMain->automaticGear) race.PlayerQVCMain->ToggleAutomaticGear();
  framework::Send(framework::ModuleMessageID::AutoGearStateChanged);
  (*race.PlayerQVCMain.*shift)();
}

}  // namespace gameplay
