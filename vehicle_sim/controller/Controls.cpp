// Direct device input (keyboard, mouse, gamepad, touch, accelerometer) for a car without an AI driver.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

using Canvas = QVC_CanvasSceneManager;

/// Null-safe wrapper: all inputs read as idle where the world has no VehicleDevices.
class Devices {
 public:
  explicit Devices(const World& world) : devices_(world.FindService<VehicleDevices>()) {}
  // An empty name counts as an input that isn't assigned and reads as idle, without asking the
  // device service.
  float Axis(const std::string& name) const { return devices_ && !name.empty() ? devices_->Axis(name) : 0; }
  bool IsHeld(const std::string& key) const { return devices_ && !key.empty() && devices_->IsHeld(key); }
  bool WentDown(const std::string& key) const { return devices_ && !key.empty() && devices_->WentDown(key); }
  bool WentUp(const std::string& key) const { return devices_ && !key.empty() && devices_->WentUp(key); }
  // The middle of the screen is the pointer's idle position: both steering and pedals map 0.5 to
  // 0.
  Vec2 Pointer() const { return devices_ ? devices_->Pointer() : Vec2{0.5f, 0.5f}; }
  Vec3 Acceleration() const { return devices_ ? devices_->Acceleration() : Vec3{}; }

 private:
  const VehicleDevices* devices_;
};

/// Splits a combined axis: positive is throttle, negative is brake.
void SplitPedals(float value, float& throttle, float& brake) {
  throttle = value;
  brake = value <= 0 ? Clamp01(-value) : 0;
}

void ReadPedalKeys(const Devices& devices, const KeyboardKeys& keys, bool isReversing, float& throttle, float& brake) {
  throttle = devices.IsHeld(keys.ThrottleInput) ? 1 : 0;
  brake = devices.IsHeld(keys.BrakeInput) ? 1 : 0;
  // In reverse, throttle means driving backwards. Swapping lets the driver hold the brake key to
  // back up and press the throttle key to stop.
  if (isReversing) std::swap(throttle, brake);
}

/// On a touch screen: buttons, the tilt of the device or a stick.
void ReadTouchPedals(const Devices& devices, const Canvas& canvas, bool isReversing, float& throttle, float& brake) {
  const QVC_Resources& settings = *canvas.settings;
  const auto readButtons = [&](Canvas::Control gas, Canvas::Control stop) {
    throttle = canvas.controls[gas].inputValue;
    brake = canvas.controls[stop].inputValue;
    if (isReversing) std::swap(throttle, brake);
  };
  switch (canvas.qvc_mobileController) {
    case QVC_MobileController::Buttons:
    case QVC_MobileController::AutoThrottleBrake: return readButtons(Canvas::gasButton, Canvas::brakeButton);
    case QVC_MobileController::GyroAutoThrottleBrake:
      return readButtons(Canvas::gasButtonZone, Canvas::brakeButtonZone);
    case QVC_MobileController::Gyro: {
      constexpr float kNeutralTilt = -0.35f;  // acceleration along z at the usual holding angle
      constexpr float kPedalPerG = 10;
      // Tilt is measured from the neutral angle and drives one pedal at a time. At a sensitivity
      // of 1, a z of -0.45 gives -1, which is full throttle, and -0.3 gives 0.5, which is half
      // brake.
      const float tilt = (devices.Acceleration().z - kNeutralTilt) * settings.gyroGasBrakeSensitivity * kPedalPerG;
      throttle = Clamp01(-tilt);
      brake = Clamp01(tilt);
      if (isReversing) std::swap(throttle, brake);
      return;
    }
    case QVC_MobileController::Joystick: {
      // Changing the sign before the split has the same effect as swapping the pedals in the other
      // modes.
      const float pedal = canvas.qvc_joyGas * (isReversing ? -1 : 1) * settings.joyGasBrakeSensitivity;
      throttle = Clamp01(pedal);
      brake = Clamp01(-pedal);
      return;
    }
  }
}

}  // namespace

// The arguments are both input and output: a control mode that doesn't supply a value leaves it as
// the caller passed it. The steering wheel mode changes none of them, and the mouse mode leaves
// the handbrake alone.
void QVC_Main::CaptureUserInputs(float& steer, float& throttle, float& brake, float& handbrake) {
  CaptureUserSteerInput(steer);
  CaptureUserThrottleAndBrakeInputs(throttle, brake, handbrake);
}

void QVC_Main::CaptureUserSteerInput(float& steer) {
  const Devices devices(GetWorld());
  Canvas* canvas = qvcCanvasSceneManager.Get();
  // Cleared on each call, so that no old tilt remains after a change to another controller.
  qvcVS.gyroInput = 0;
  constexpr float kSteeringPerG = 8;
  const auto readAxis = [&] {
    const float axis = devices.Axis("Horizontal");
    // The square root makes small deflections count for more: 0.25 becomes 0.5, while 0 and 1 stay
    // the same. It is taken of the magnitude, and the sign is put back afterwards.
    steer = std::copysign(std::sqrt(std::abs(axis)), axis) * qvcVS.steeringWheelSensitivity;
  };
  if (!canvas) return readAxis();
  const QVC_Resources& settings = *canvas->settings;
  const auto pressed = [&](Canvas::Control control) { return canvas->controls[control].inputValue; };
  switch (canvas->qvc_controller) {
    case QVC_Controller::Keyboard:
      if (settings.kb.useInputGetAxis) return readAxis();
      // Right counts as 1 and left as -1, so holding both steers straight ahead.
      steer = static_cast<float>(devices.IsHeld(settings.kb.SteeringRightInput)) -
              static_cast<float>(devices.IsHeld(settings.kb.SteeringLeftInput));
      break;
    case QVC_Controller::MousePointer:
      // Maps the screen's width to -1 to 1 and doubles it. At a sensitivity of 1, the pointer
      // gives 1 at three quarters of the width and 2 at the edge; the result isn't clamped here.
      steer = (2 * devices.Pointer().x - 1) * settings.mousePointerSteerSensitivity * 2;
      break;
    case QVC_Controller::XBox360One: steer = devices.Axis(settings.xbox.HorizontalInput); break;
    case QVC_Controller::PS4: steer = devices.Axis(settings.ps4.HorizontalInput); break;
    case QVC_Controller::LogitechSteeringWheel: break;
    case QVC_Controller::Mobile:
      switch (canvas->qvc_mobileController) {
        case QVC_MobileController::Buttons: steer = pressed(Canvas::rightButton) - pressed(Canvas::leftButton); break;
        case QVC_MobileController::AutoThrottleBrake:
          steer = pressed(Canvas::rightButtonZone) - pressed(Canvas::leftButtonZone);
          canvas->MoveMarker(Canvas::leftButtonZone);
          canvas->MoveMarker(Canvas::rightButtonZone);
          break;
        case QVC_MobileController::Gyro:
        case QVC_MobileController::GyroAutoThrottleBrake:
          qvcVS.gyroInput = devices.Acceleration().x;
          // With both sensitivities at 1, a sideways reading of 0.1 g steers by 0.8, and 0.125 g
          // reaches the limit.
          steer = std::clamp(
              qvcVS.gyroInput * settings.gyroSteerSensitivity * qvcVS.steeringWheelSensitivity * kSteeringPerG, -1.0f,
              1.0f);
          break;
        case QVC_MobileController::Joystick: steer = canvas->qvc_joySteer * settings.joySteerSensitivity; break;
      }
  }
}

// Reads the pedals, the handbrake and, in most modes, the boost. Without a canvas it falls back to
// the plain axes. Pedal meanings follow the gear, so currentGear must be up to date before the
// call.
void QVC_Main::CaptureUserThrottleAndBrakeInputs(float& throttle, float& brake, float& handbrake) {
  const Devices devices(GetWorld());
  Canvas* canvas = qvcCanvasSceneManager.Get();
  const bool isReversing = currentGear < 0;
  if (!canvas) {
    SplitPedals(devices.Axis("Vertical") * (isReversing ? -1 : 1), throttle, brake);
    handbrake = devices.Axis("Jump");
    // There is no boost button here, but the call still lets a boost fade out and honours
    // nosPressed.
    return KbNos(false);
  }
  const QVC_Resources& settings = *canvas->settings;
  // For the combined axis and the mouse, the direction flips in reverse only with the automatic
  // box. With a manual one, forward on the axis stays throttle in every gear.
  const float axisDirection = automaticGear && isReversing ? -1 : 1;
  // Both pads share this reader and differ only in the names they pass. Triggers trade places in
  // reverse, as the pedal keys do.
  const auto readPad = [&](const PadNames& pad) {
    throttle = devices.Axis(pad.TriggerRightInput);
    brake = devices.Axis(pad.TriggerLeftInput);
    if (isReversing) std::swap(throttle, brake);
    handbrake = devices.IsHeld(pad.Handbrake) ? 1 : 0;
    KbNos(devices.IsHeld(pad.NOS));
  };
  switch (canvas->qvc_controller) {
    case QVC_Controller::Keyboard:
      if (settings.kb.useInputGetAxis)
        SplitPedals(devices.Axis("Vertical") * axisDirection, throttle, brake);
      else
        ReadPedalKeys(devices, settings.kb, isReversing, throttle, brake);
      handbrake = devices.IsHeld(settings.kb.Handbrake) ? 1 : 0;
      return KbNos(devices.IsHeld(settings.kb.NOS));
    case QVC_Controller::MousePointer: {
      // The pointer's y grows upwards, so the upper half of the screen is throttle and the lower
      // half brake. One of the two is therefore always 0. With a sensitivity of 1, a height of
      // 0.75 gives a pedal of 1.
      const float height = (2 * devices.Pointer().y - 1) * axisDirection;
      const float pedal = height * settings.mousePointerGasBrakeSensitivity * 2;
      throttle = std::max(pedal, 0.0f);
      brake = std::max(-pedal, 0.0f);
      return;
    }
    case QVC_Controller::XBox360One: return readPad(settings.xbox);
    case QVC_Controller::PS4:
      readPad(settings.ps4);
      throttle = Clamp01(throttle);
      return;
    case QVC_Controller::LogitechSteeringWheel: return;
    case QVC_Controller::Mobile:
      handbrake = canvas->controls[Canvas::handBrakeButton].inputValue;
      ReadTouchPedals(devices, *canvas, isReversing, throttle, brake);
      if (canvas->qvc_mobileController == QVC_MobileController::AutoThrottleBrake ||
          canvas->qvc_mobileController == QVC_MobileController::GyroAutoThrottleBrake) {
        canvas->MoveMarker(Canvas::gasButtonZone);
        canvas->MoveMarker(Canvas::brakeButtonZone);
      }
      // The on-screen button has a value of its own, so it goes through ScreenNos without the ramp
      // that keys and pads need.
      ScreenNos(canvas->controls[Canvas::nosButton]);
  }
}

// ---- boost ----

/// Digital buttons ramp the boost in and out.
void QVC_Main::KbNos(bool isHeld) {
  if (!TakesNosInput()) return;
  const bool isRequested = IsNosAllowed() && isHeld;
  constexpr float kRate = 0.25f;  // per step
  constexpr float kFaded = 0.1f;
  // With a time_dt of 1, a held button gives 0.25, then about 0.44, and so on towards 1.
  Ease(nosInput, isRequested ? 1.0f : 0.0f, kRate * time_dt);
  // Easing alone would never reach 0, and NOS takes any input above 0 as a request, so the tank
  // could not start to refill. From 1, with a time_dt of 1, the ninth step falls to 0.075 and is
  // cut to 0.
  if (!isRequested && nosInput < kFaded) nosInput = 0;
  // This switch skips the ramp and gives full boost at once, but only while boost is allowed.
  if (IsNosAllowed() && qvcVS.nosPressed) nosInput = 1;
}

// Sets the boost straight from the button's value. It starts from 0, so releasing the button or
// losing permission ends the boost in the same call. When the car doesn't take boost input,
// nosInput keeps its value.
void QVC_Main::ScreenNos(const QVC_UIController& button) {
  if (!TakesNosInput()) return;
  nosInput = 0;
  if (!IsNosAllowed()) return;
  if (button.isPressed) nosInput = button.inputValue;
  if (qvcVS.nosPressed) nosInput = 1;
}

// ---- other buttons ----

void QVC_Main::CaptureExtraButtons() {
  const Canvas* canvas = qvcCanvasSceneManager.Get();
  if (!canvas || !IsPlayerCar()) return;
  switch (canvas->qvc_controller) {
    case QVC_Controller::Keyboard:
    case QVC_Controller::MousePointer: return KeyboardExtraButtons(canvas->settings->kb);
    case QVC_Controller::XBox360One: return PadExtraButtons(canvas->settings->xbox);
    case QVC_Controller::PS4: return PadExtraButtons(canvas->settings->ps4);
    default: return;
  }
}

// Actions come on release, except for the high beam, which lights on press and goes out on
// release, so it lasts as long as the button is held.
void QVC_Main::PadExtraButtons(const PadNames& pad) {
  const Devices devices(GetWorld());
  if (devices.WentUp(pad.StartStopEngine)) ToggleEngine();
  if (devices.WentUp(pad.LowBeamHeadlights)) ButtonLightsPressed();
  if (devices.WentDown(pad.HighBeamHeadlights)) FlashHighBeam(true);
  if (devices.WentUp(pad.HighBeamHeadlights)) FlashHighBeam(false);
  if (devices.WentUp(pad.HazardIndicator)) HazardIndicatorPressed();
}

// Actions come on the press, so a key that stays down triggers them once and not in each frame.
// Only the high beam also needs the release, to end the flash.
void QVC_Main::KeyboardExtraButtons(const KeyboardKeys& keys) {
  const Devices devices(GetWorld());
  if (devices.WentDown(keys.StartStopEngine)) ToggleEngine();
  if (devices.WentDown(keys.BeamLights)) ButtonLightsPressed();
  if (devices.WentDown(keys.ResetVehicle)) ResetVehicleFromUser();
  if (devices.WentDown(keys.HazardIndicator)) HazardIndicatorPressed();
  if (devices.WentDown(keys.LeftBlinkersIndicator)) LeftIndicatorPressed();
  if (devices.WentDown(keys.RightBlinkersIndicator)) RightIndicatorPressed();
  if (devices.WentDown(keys.ToggleAutomaticGear)) ToggleAutomaticGear();
  if (devices.WentDown(keys.HighBeamLights)) FlashHighBeam(true);
  if (devices.WentUp(keys.HighBeamLights)) FlashHighBeam(false);
  if (devices.WentDown(keys.DetachTrailer)) {
    DetachTrailer();
    PutsOutStand();
  }
}

}  // namespace vehicle_sim
