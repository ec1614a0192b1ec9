/*
 * Turns drags, pinches and the mouse wheel into camera rotation and zoom. Each orbit control polls
 * its own DragPointer once per frame, takes its speed from the drag and lets that speed fade after
 * release. The pinch control reads the touches itself and changes the field of view in fixed
 * steps.
 */
#include "framework/cameras/CameraTouch.hpp"

#include "engine/input/Input.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Display.hpp"
#include "framework/constants/ScreenConst.hpp"
#include "framework/utils/CustomInputUtils.hpp"

namespace framework {

using engine::Input;

namespace {

constexpr float kTapTime = 0.065f;  // s
constexpr float kPitchRate = 0.8f;  // relative to yaw
/// Axis units per pixel at 1080p: at the default speeds, a drag across the screen rotates the view by about 180
/// degrees.
constexpr float kAxisPerPixel = 0.015f;
constexpr float kMinPinchSpeed = 5;  // pixels per second

}  // namespace

bool DragPointer::Poll(engine::World& world) {
  const Input& input = world.Get<Input>();
  const engine::Vec2 now = input.MousePosition();
  const float height = static_cast<float>(world.Get<engine::Display>().Height());
  // Scaled by the display height so that a drag feels alike at all resolutions: at a height of
  // 2160, 100 pixels give 100 * 0.015 / 2 = 0.75. The position is tracked without a press too, or
  // the way between two presses would count as dragging.
  delta = (now - last_) * (kAxisPerPixel * ScreenConst::StandardHeight / height);
  last_ = now;
  const bool held = input.IsHeld(engine::Key::MouseLeft);
  holdTimer_ = held ? holdTimer_ + world.RealDelta() : 0;
  return holdTimer_ > kTapTime;
}

// ---- CameraHorizontalPivot ----

void CameraHorizontalPivot::Wake() {
  horizontalStartRotation_ = GetObject().LocalRotation();
}

void CameraHorizontalPivot::Frame() {
  const size_t touches = GetWorld().Get<Input>().Touches().size();
  const bool drags = drag_.Poll(GetWorld());  // also during a pinch, or its movement would arrive as one jump
  // The previous count extends the pause by a frame after a finger lifts, and the zeroed speed
  // leaves no inertia from before the pinch.
  if (touches >= 2 || lastTouch_ >= 2) {      // a pinch never rotates the view
    lastTouch_ = touches;
    speed_ = 0;
    return;
  }
  lastTouch_ = touches;
  // At 60 frames per second and the default lerpSpeed the weight is 2 / 60, so the speed loses
  // about 3% per frame.
  if (!drags)
    speed_ = engine::Lerp(speed_, 0.0f, GetWorld().Delta() * lerpSpeed);
  else if (!isLocked_)
    speed_ = drag_.delta.x;
  GetObject().SetRotation(engine::Quat::Euler(0, rotationSpeed * speed_, 0) * GetObject().Rotation());
}

void CameraHorizontalPivot::ResetRotation() {
  GetObject().SetLocalRotation(horizontalStartRotation_);
}

// ---- CameraVerticalSphere ----

void CameraVerticalSphere::Wake() {
  originalRotation_ = GetObject().LocalRotation();
}

void CameraVerticalSphere::Frame() {
  if (!drag_.Poll(GetWorld())) {
    const float weight = GetWorld().Delta() * lerpSpeed;
    vertSpeed_ = engine::Lerp(vertSpeed_, 0.0f, weight);
    horiSpeed_ = engine::Lerp(horiSpeed_, 0.0f, weight);
  } else if (!isLocked_) {
    vertSpeed_ = -drag_.delta.y;
    horiSpeed_ = drag_.delta.x;
  }
  // Holds the negated tilt, hence the swapped and negated limits: by default it runs from -90 to
  // 0. The axis (-1, 0, 0) below turns -30 into a tilt of +30 degrees about x.
  rotationY_ = ClampAngle(rotationY_ + vertSpeed_ * rotationSpeed * -kPitchRate, -maximumTilt, -minimumTilt);
  GetObject().SetLocalRotation(originalRotation_ * engine::Quat::AxisAngle({-1, 0, 0}, rotationY_));
  GetObject().SetRotation(engine::Quat::Euler(0, rotationSpeed * horiSpeed_, 0) * GetObject().Rotation());
}

void CameraVerticalSphere::ResetRotation() {
  vertSpeed_ = horiSpeed_ = rotationY_ = 0;
  // A pointer that is still held must pass the tap time again before it rotates the view.
  drag_.Reset();
  GetObject().SetLocalRotation(originalRotation_);
}

// Corrects by a single turn, so -370 becomes -10 before clamping. The minimum mustn't exceed the
// maximum, as std::clamp requires.
float CameraVerticalSphere::ClampAngle(float angle, float min, float max) {
  if (angle < -360) angle += 360;
  if (angle > 360) angle -= 360;
  return std::clamp(angle, min, max);
}

// ---- CameraPinchZoom ----

void CameraPinchZoom::Frame() {
  if (isLocked_) return;
  const Input& input = GetWorld().Get<Input>();
  if (input.Touches().size() == 2) {
    const engine::Touch &a = input.Touches()[0], &b = input.Touches()[1];
    const bool bothMove = a.phase == engine::TouchPhase::Moved && b.phase == engine::TouchPhase::Moved;
    const float now = Distance(a.position, b.position);
    // Subtracting each finger's movement gives the previous distance. Growing from 280 to 300
    // pixels means spreading, which narrows the field of view and zooms in.
    const float before = Distance(a.position - a.moved, b.position - b.moved);
    const auto isFast = [](const engine::Touch& touch) {
      return touch.moved.Length() / std::max(touch.seconds, 1e-3f) > kMinPinchSpeed;
    };
    if (bothMove && isFast(a) && isFast(b)) Zoom(now > before ? -speed : speed);
  }
  const float wheel = input.Axis("Mouse ScrollWheel");
  if (wheel != 0) Zoom(wheel > 0 ? -speed : speed);
}

// Needs a camera on the same object. With the defaults, a step in from 16 would give 13 and is
// held at 15.
void CameraPinchZoom::Zoom(int change) {
  engine::Camera* camera = GetObject().Get<engine::Camera>();
  if (!camera || CustomInputUtils::IsPointerOverList()) return;
  camera->fieldOfView = std::clamp(camera->fieldOfView + static_cast<float>(change), static_cast<float>(maxIn),
                                   static_cast<float>(maxOut));
}

}  // namespace framework
