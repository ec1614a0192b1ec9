// The cockpit camera, the cameras on the car's body and their shake, and the orbit camera.
#include "engine/input/Input.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "vehicle_view/driver/QVC_Driver.hpp"

namespace gameplay {

using engine::Object;
using engine::Quat;
using engine::Vec3;
using vehicle_sim::Ease;
using vehicle_view::QVC_Driver;

namespace {

float LookKeyYaw(const engine::Input& input) {
  if (input.IsHeld(engine::Key::N)) return -90;
  if (input.IsHeld(engine::Key::M)) return 90;
  return input.IsHeld(engine::Key::B) ? 180 : 0;
}

QVC_Driver* DriverOf(const vehicle_sim::QVC_Main* car) {
  return car && car->qvc_driver ? car->qvc_driver->Get<QVC_Driver>() : nullptr;
}

Object* HeadOf(const QVC_Driver* driver) {
  return driver && driver->qvc_DriverJoint ? driver->qvc_DriverJoint->trHead.Get() : nullptr;
}

/// Degrees that the head is lowered.
float HeadPitch(const QVC_Driver& driver) {
  constexpr float kPitchPerMetre = -20;
  const Object* lookAt = driver.qvc_IKPositions ? driver.qvc_IKPositions->lookAtPosition.Get() : nullptr;
  const auto* target = lookAt ? lookAt->Get<vehicle_view::QVC_IKDriverTarget>() : nullptr;
  return target ? kPitchPerMetre * target->translation.y : 0;
}

}  // namespace

// ---- cockpit ----

void QVS_Camera::UpdateFirstPerson(QVS_FirstPersonCamera& mount) {
  constexpr float kSteerGain = 4;
  targetFieldOfViewSpeed_ = mount.fov;
  const float steerYaw = qvcMainPlayer && qvcMainPlayer->currentGear > 0 && mount.steerAngleRotationActive
                             ? qvcMainPlayer->steeringAngle * kSteerGain * mount.steerAngleRotationVal
                             : 0;
  mount.steerAngleRotation = Nlerp(mount.steerAngleRotation, Quat::Euler(0, steerYaw, 0),
                                   DampValue(GetWorld(), mount.steerAngleRotationSmooth));
  UpdateLookRotation(mount);

  const QVC_Driver* driver = DriverOf(qvcMainPlayer.Get());
  Object* head = HeadOf(driver);
  const bool isThrownOut = head && !driver->attached;
  const bool followsHead =
      isThrownOut || (head && mount.moveCameraWithHelmet && qvcMainPlayer->qvcVS.useAttachDriverCameraToHead);
  Object& root = GetObject();
  Object* anchor = followsHead ? head : &mount.GetObject();
  if (root.Parent() != anchor) root.SetParent(anchor, engine::Keep::None);
  const Vec3 shift = followsHead ? qvcMainPlayer->qvcVS.attachDriverCameraToHeadOffset : Vec3{};
  if (isThrownOut) return PosePivot(shift, {});

  root.SetRotation(goVehicleTarget->Rotation() * mount.GetObject().LocalRotation() * Quat::Euler(dragY_, dragX_, 0) *
                   mount.steerAngleRotation * Quat::Euler(followsHead ? HeadPitch(*driver) : 0, 0, 0));
  ShakeCamera(mount, shift, firstPersonRotationCamera_);
}

/// The look keys, a lag into slides, and a roll against the tilt of the device.
void QVS_Camera::UpdateLookRotation(const QVS_FirstPersonCamera& mount) {
  constexpr float kGyroGain = 200;  // degrees
  constexpr float kGyroRate = 8;    // per second
  const float seconds = GetWorld().Delta();
  Ease(gyroAngle_, GyroTilt() * kGyroGain, kGyroRate * seconds);
  const float slideYaw = mount.delayRotationAmplifier * std::sqrt(std::abs(velocityPlayer_.x));
  Ease(slideYaw_, std::copysign(slideYaw, velocityPlayer_.x), mount.delayRotationSmooth * seconds);
  float yaw = LookKeyYaw(GetWorld().Get<engine::Input>());
  if (mount.invertDirection && targetDirection_ < 0) yaw -= 180;
  firstPersonRotationCamera_ =
      Nlerp(firstPersonRotationCamera_, Quat::Euler(0, yaw + slideYaw_, -gyroAngle_), mount.rotationSmooth * seconds);
}

// ---- on the body ----

void QVS_Camera::UpdateExternalFixed(QVS_ExternalFixedCamera& mount) {
  targetFieldOfViewSpeed_ = mount.fov;
  vehiclePosition_ = BoundCenter();
  const Object& root = GetObject();
  Vec3 offset;
  if (mount.checkObstacles && qvcMainPlayer)
    offset = root.ToLocal(CheckObstacles(root.Position(), mount.obstacleTranslation));
  ShakeCamera(mount, offset, {});
}

void QVS_Camera::ShakeCamera(vehicle_view::CameraMount& mount, const Vec3& position, const Quat& rotation) {
  const vehicle_sim::QVC_Main* car = qvcMainPlayer.Get();
  if (!car || !mount.activeShakeCamera || car->numWheelGrounded < 1 || GetWorld().timeScale == 0)
    return PosePivot(position, rotation);
  for (shakeFrames_ += engine::FramesIn(GetWorld().Delta()); shakeFrames_ >= 0.5f; --shakeFrames_)
    AdvanceShake(mount, *car);
  PosePivot(position + shakeOffset_, rotation * Quat::Euler(shakePitch_, 0, 0));
}

/// A new random offset is drawn whenever the phase wraps, which happens more often at speed.
void QVS_Camera::AdvanceShake(vehicle_view::CameraMount& mount, const vehicle_sim::QVC_Main& car) {
  constexpr float kVerticalAmplitude = 0.01f;
  constexpr float kHorizontalAmplitude = 0.001f;
  float& phase = mount.shakeCameraFreqStatus;
  if (phase == 0 && car.qvcVS.useInternalBouncinessForces) {
    std::uniform_real_distribution<float> random(-1, 1);
    const float strength = car.normalizedSpeed * (car.shakeCameraBounciness + 0.5f);
    const float vertical = kVerticalAmplitude * random(shakeRandom_);
    const float horizontal = kHorizontalAmplitude * random(shakeRandom_);
    shakeOffset_ = Vec3{horizontal, vertical, horizontal} * strength * mount.shakeCameraLinearMagnitude;
    shakePitch_ = random(shakeRandom_) * strength * mount.shakeCameraAngleMagnitude;
  }
  phase += mount.shakeCameraFrequency * engine::Lerp(0.5f, 1.0f, 2 * car.normalizedSpeed);
  if (phase >= 1) phase = 0;
}

void QVS_Camera::PosePivot(const Vec3& position, const Quat& rotation) {
  if (!pivot_) return;
  pivot_->SetLocalPosition(position);
  pivot_->SetLocalRotation(rotation);
}

// ---- orbit ----

void QVS_Camera::UpdateExternalFloating(QVS_ExternalFloatingCamera& view) {
  constexpr float kMinDistance = 0.01f;  // m
  const float seconds = GetWorld().Delta();
  view.angle += view.rotationSpeed * seconds;
  view.pitchAngle = std::clamp(view.pitchAngle, -90.0f, 90.0f);
  vehiclePosition_ = BoundCenter();
  const Quat orbit = Quat::Euler(view.pitchAngle, view.angle, 0);
  const Vec3 lookPoint = vehiclePosition_ + goVehicleTarget->Rotation() * view.offsetLockAtPosition;
  Vec3 position = lookPoint - orbit * Vec3::kForward * view.distance;
  if (view.checkObstacles && qvcMainPlayer) position = CheckObstacles(position, view.obstacleTranslation);

  const Vec3 toCar = vehiclePosition_ - position;
  GetObject().SetPositionAndRotation(position,
                                     Quat::Euler(view.pitchAngle, std::atan2(toCar.x, toCar.z) / engine::kDegrees, 0));
  targetFieldOfViewSpeed_ = SpeedFieldOfView(view.minimumFOV, view.maximumFOV);
  view.targetDistance =
      std::max(InputMouseWheel2(GetWorld(), view.targetDistance, view.distanceIncrement), kMinDistance);
  Ease(view.distance, view.targetDistance, view.distanceSmooth * seconds);
}

}  // namespace gameplay
