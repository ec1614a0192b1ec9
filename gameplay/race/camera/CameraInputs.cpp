// Camera input: keyboard, gamepad, mouse wheel and drags.
#include "engine/input/Input.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"

namespace gameplay {

using engine::Key;
using vehicle_sim::QVC_CanvasSceneManager;
using vehicle_sim::QVC_Controller;
using vehicle_sim::VehicleDevices;

namespace {

/// The names of the keys, when the canvas has chosen the keyboard.
const vehicle_sim::KeyboardKeys* KeysOf(const QVC_CanvasSceneManager& canvas) {
  const bool chosen =
      canvas.qvc_controller == QVC_Controller::Keyboard || canvas.qvc_controller == QVC_Controller::MousePointer;
  return chosen ? &canvas.settings->kb : nullptr;
}

/// The same for a gamepad.
const vehicle_sim::PadNames* PadOf(const QVC_CanvasSceneManager& canvas) {
  if (canvas.qvc_controller == QVC_Controller::XBox360One) return &canvas.settings->xbox;
  return canvas.qvc_controller == QVC_Controller::PS4 ? &canvas.settings->ps4 : nullptr;
}

}  // namespace

void QVS_Camera::ReadInputs() {
  if (!qvcMainPlayer) return KeyboardInputs({});
  if (!qvcCanvasSceneManager) return;
  if (const auto* keys = KeysOf(*qvcCanvasSceneManager)) KeyboardInputs(*keys);
  const auto* pad = PadOf(*qvcCanvasSceneManager);
  if (pad && GetWorld().Get<VehicleDevices>().WentUp(pad->ChangeVehicleCamera)) ChangeCamera(1);
}

void QVS_Camera::KeyboardInputs(const vehicle_sim::KeyboardKeys& keys) {
  if (!enableKeyboardInputs) return;
  const auto& devices = GetWorld().Get<VehicleDevices>();
  if (devices.WentDown(keys.ChangeVehicleCameraUp)) ChangeCamera(1);
  if (devices.WentDown(keys.ChangeVehicleCameraDn)) ChangeCamera(-1);

  const struct {
    Key key;
    Camera_Type type;
    int record = 0;
  } choices[] = {{Key::Keypad1, Camera_Type::THIRD_PERSON},
                 {Key::Keypad2, Camera_Type::FIRST_PERSON},
                 {Key::Keypad3, Camera_Type::FIRST_PERSON, 1},
                 {Key::Keypad4, Camera_Type::FIRST_PERSON},
                 {Key::Keypad5, Camera_Type::FIRST_PERSON},
                 {Key::Keypad6, Camera_Type::THIRD_PERSON},
                 {Key::Keypad7, Camera_Type::DETACHED_FIXED_ORIENTED},
                 {Key::Keypad9, Camera_Type::EXTERNAL_FLOATING}};
  const engine::Input& input = GetWorld().Get<engine::Input>();
  for (const auto& [key, type, record] : choices)
    if (input.WentDown(key)) return ShowVehicleView(type, record);
  if (!input.WentDown(Key::Keypad8)) return;
  SetTVCameraActive(true);
  SelectCameraType(currentCameraType, 0);
  SetVehicleAsPlayer();
}

float QVS_Camera::LookAngle() {
  constexpr int kSteps = 8;  // of the key that walks the view around the car
  constexpr float kStepAngle = 360.0f / kSteps;
  const float right = thirdPersonRotationView_ == 0 ? 1 : -1;  // seen from the front, left and right are swapped
  float angle = 0;
  if (qvcCanvasSceneManager) {
    const auto& devices = GetWorld().Get<VehicleDevices>();
    if (const auto* keys = KeysOf(*qvcCanvasSceneManager)) {
      if (devices.IsHeld(keys->LookBackCamera)) angle += 180;
      if (devices.IsHeld(keys->LookRightCamera)) angle += 90 * right;
      if (devices.IsHeld(keys->LookLeftCamera)) angle -= 90 * right;
      if (devices.WentDown(keys->ChangeVehicleCameraAngle)) adQuadrant_ = (adQuadrant_ + 1) % kSteps;
    }
    if (const auto* pad = PadOf(*qvcCanvasSceneManager); pad && devices.WentUp(pad->LookBack)) angle += 180;
  }
  return angle + right * kStepAngle * static_cast<float>(adQuadrant_);
}

float QVS_Camera::ScrollWheel() const {
  return GetWorld().Get<engine::Input>().Axis("Mouse ScrollWheel");
}

void QVS_Camera::OnDrag(engine::Vec2 delta) {
  constexpr float kPixelsPerDegree = 100;
  dragX_ += delta.x * dragXMultiplier / kPixelsPerDegree;
  dragY_ -= delta.y * dragYMultiplier / kPixelsPerDegree;
}

void QVS_Camera::ResetDrag() {
  dragX_ = 0;
  dragY_ = 0;
}

/// A dragged view swings back as soon as the car drives.
void QVS_Camera::UpdateDrag() {
  dragX_ = std::clamp(dragX_, minimunDragX, maximumDragX);
  dragY_ = std::clamp(dragY_, minimunDragY, maximumDragY);
  constexpr float kRecenterSpeedKph = 10;
  constexpr float kYawDecay = 0.85f;  // per frame of 1/60 s
  constexpr float kPitchDecay = 0.9f;
  constexpr float kSnapAngle = 0.1f;  // degrees
  if (speedKph_ <= kRecenterSpeedKph || pointerPressed) return;
  const auto decay = [frames = engine::FramesIn(GetWorld().RealDelta())](float angle, float factor) {
    const float rest = angle * std::pow(factor, frames);
    return std::abs(rest) < kSnapAngle ? 0 : rest;
  };
  dragX_ = decay(dragX_, kYawDecay);
  dragY_ = decay(dragY_, kPitchDecay);
}

}  // namespace gameplay
