// The chase camera (third-person view).
#include "gameplay/race/camera/QVS_Camera.hpp"

namespace gameplay {

using engine::Object;
using engine::Quat;
using engine::Vec3;
using vehicle_sim::Ease;
using vehicle_sim::QVC_Main;

namespace {

/// Metres from the car's centre.
struct Offset {
  float behind;
  float above;
};

/// Longer cars and trailers are seen from further away.
Offset ChaseOffset(QVS_ThirdPersonCamera& view, const QVC_Main* car) {
  constexpr Offset kWithoutController{5, 1};
  if (!car)
    return {std::max(view.finalDistance + view.addDistance, kWithoutController.behind),
            kWithoutController.above + view.addHieght};
  const float half = car->vehicleExtents.z;
  float above = view.height + car->qvcVS.thirdPersonCameraHeightVariation + view.addHieght;
  view.finalDistance = view.distance + 0.5f * half + car->qvcVS.thirdPersonCameraDistanceVariation;
  const QVC_Main* trailer = car->trailer_qvc_VehicleController.Get();
  if (car->qvcVS.connectTrailer && trailer && car->jointAttached) {
    view.finalDistance += half + 2 * trailer->vehicleExtents.z;
    above += trailer->vehicleExtents.y;
  }
  return {std::max(view.finalDistance + view.addDistance, half + 1), above};
}

/// The mouse wheel moves the camera back and up, from the next frame on.
void Zoom(QVS_ThirdPersonCamera& view, float scroll, float blendFactor) {
  constexpr float kZoomSpeed = 250;
  view.targetAddDistance = std::clamp(view.targetAddDistance - scroll * view.distanceIncrement * kZoomSpeed,
                                      view.minTargetDistance, view.maxTargetDistance);
  Ease(view.addDistance, view.targetAddDistance, blendFactor);
  if (view.distance != 0) view.addHieght = std::max(view.addDistance * view.height / view.distance, -view.height);
}

}  // namespace

void QVS_Camera::EnterThirdPerson(QVS_ThirdPersonCamera& view) {
  view.tiltAngle = 0;
  view.obstacleTranslation = {};
  SetClipPlanes(view.cameraClippingPlanesNear, view.cameraClippingPlanesFar);
  Detach();
  thirdPersonRotationCamera_ = goVehicleTarget->Rotation() * Quat::AxisAngle(Vec3::kUp, thirdPersonRotationView_);
}

void QVS_Camera::UpdateThirdPerson(QVS_ThirdPersonCamera& view) {
  const QVC_Main* car = qvcMainPlayer.Get();
  const float seconds = GetWorld().Delta();
  RotateThirdPerson(view);

  const Vec3 before = std::exchange(vehiclePosition_, BoundCenter());
  constexpr float kTeleportDistance = 10;  // m in one frame
  const bool hasJumped = Distance(before, vehiclePosition_) > kTeleportDistance;
  const Offset offset = ChaseOffset(view, car);
  Vec3 position = vehiclePosition_ + goVehicleTarget->Up() * offset.above -
                  thirdPersonRotationCamera_ * Vec3::kForward * offset.behind;
  Zoom(view, ScrollWheel() * seconds, DampValue(GetWorld(), view.addDistanceSmooth));
  if (car && car->qvcVS.thirdPersonCameraCheckObstacles && view.checkObstacles && !hasJumped)
    position = CheckObstacles(position, view.obstacleTranslation);

  PoseThirdPerson(view, position, offset.behind);
  targetFieldOfViewSpeed_ = SpeedFieldOfView(view.minimumFOV, view.maximumFOV);
}

/// The view looks down less from nearby, and leans against slides and the tilt of the device.
void QVS_Camera::PoseThirdPerson(QVS_ThirdPersonCamera& view, const Vec3& position, float distance) {
  constexpr float kFullTiltSlide = 50;     // m/s sideways
  constexpr float kPitchAtTheCar = -10;    // degrees
  constexpr float kSpeedPerDegree = 400;   // m/s for one degree of extra pitch, which is the most
  constexpr float kGyroRoll = 80;          // degrees
  constexpr float kShiftPerDegree = 0.1f;  // m sideways
  constexpr float kShiftRate = 3;          // per second
  const float slide = velocityPlayer_.x;
  const float lean = -std::clamp(slide, -1.0f, 1.0f) * std::min(std::abs(slide) / kFullTiltSlide, 1.0f);
  view.tiltAngle = view.tiltMultiplier * view.tiltMaximum * lean;
  const float speedPitch = std::min(rigidbodyPlayerGeneric_->velocity.Length() / kSpeedPerDegree, 1.0f);
  const float pitch = engine::Lerp(kPitchAtTheCar, view.pitchAngle, distance / view.finalDistance) + speedPitch;
  const float tilt = std::clamp(view.tiltAngle, -view.tiltMaximum, view.tiltMaximum);
  const float roll = view.yawAngle - tilt - kGyroRoll * GyroTilt();
  GetObject().SetPositionAndRotation(position, thirdPersonRotationCamera_ * Quat::Euler(pitch, 0, roll));

  Object& eye = activeCamera->GetObject();
  const Vec3 shift = Vec3::kRight * (view.tiltAngle * kShiftPerDegree);
  eye.SetLocalPosition(Lerp(eye.LocalPosition(), shift, kShiftRate * GetWorld().Delta()));
}

/// Follows the car's rotation with a lag, but at once when the car has been put back onto the road.
void QVS_Camera::RotateThirdPerson(const QVS_ThirdPersonCamera& view) {
  const QVC_Main* car = qvcMainPlayer.Get();
  const double now = GetWorld().Time();
  if (now - startGoForwardTime_ <= 1)
    isCrashing_ = false;
  else if (car && car->qvc_driver && !car->IsDriverAttached())
    isCrashing_ = true;
  else
    CheckCrash(CheckIsGrounded(2));
  const bool wasReset = rigidbodyPlayerGeneric_->kinematic;  // for a moment
  FollowDirection(wasReset);

  // About the car's own up, so that looking back on a slope keeps the road level.
  const Quat target = goVehicleTarget->Rotation() *
                      Quat::AxisAngle(Vec3::kUp, thirdPersonRotationView_ + (useDragHandler ? dragX_ : 0)) *
                      Quat::AxisAngle(Vec3::kRight, useDragHandler ? dragY_ : 0) *
                      Quat::AxisAngle(Vec3::kUp, LookAngle());
  if (isCrashing_ && !wasReset) return;
  const float damper = car ? car->qvcVS.thirdPersonCameraRotationDamper : view.rotationDamper;
  const float share = wasReset || now <= 0.5 ? 1 : DampValue(GetWorld(), damper);
  thirdPersonRotationCamera_ = Nlerp(thirdPersonRotationCamera_, target, share);
}

/// Looks in the direction of travel: from the front once the car has been reversing for a while, until it drives
/// forwards or is put back onto the road.
void QVS_Camera::FollowDirection(bool wasReset) {
  constexpr double kReverseDelay = 1.5;  // s
  constexpr double kForwardDelay = 1;
  if (std::exchange(lastDirection_, targetDirection_) != targetDirection_) ResetDrag();
  const auto hasLasted = [now = GetWorld().Time()](bool goes, double& begin, double seconds) {
    if (!goes) begin = 0;
    if (goes && begin == 0) begin = now;
    return goes && now - begin > seconds;
  };
  if (hasLasted(targetDirection_ < 0, startGoBackTime_, kReverseDelay)) thirdPersonRotationView_ = -180;
  if (hasLasted(targetDirection_ > 0, startGoForwardTime_, kForwardDelay) || wasReset) thirdPersonRotationView_ = 0;
}

/// In the air the view stops turning with the car; it follows again a second after the landing, or when the player
/// drives on.
void QVS_Camera::CheckCrash(bool isGrounded) {
  constexpr double kAirTime = 0.1;  // s
  constexpr double kSettleTime = 1;
  constexpr float kDrivingThrottle = 0.9f;
  constexpr float kDrivingSpeed = 40 / 3.6f;  // m/s
  const double now = GetWorld().Time();
  if (isGrounded) {
    if (isCrashing_ && endCrashTime_ == 0) {
      endCrashTime_ = now;
    } else if (now > endCrashTime_ + kSettleTime) {
      isCrashing_ = false;
      startCrashTime_ = 0;
    }
    const bool drivesOn = qvcMainPlayer && qvcMainPlayer->throttleInput > kDrivingThrottle;
    if (rigidbodyPlayerGeneric_->velocity.Length() > kDrivingSpeed || drivesOn) isCrashing_ = false;
  } else if (!isCrashing_ && startCrashTime_ == 0) {
    startCrashTime_ = now;
  } else if (now > startCrashTime_ + kAirTime) {
    isCrashing_ = true;
    endCrashTime_ = 0;
  }
}

}  // namespace gameplay
