/*
 * Computes the view from behind the car: its rotation, its position and its wanted field of view.
 * UpdateThirdPerson does this each time it is called, in a fixed sequence: CheckCrash decides
 * whether the view may turn, ViewAngle gives the side it looks from, and the rotation, once
 * damped, gives the position, which CheckObstacles then pulls in. It relies on direction_,
 * velocity_ and speedKph_ being set beforehand. EnterThirdPerson prepares a newly chosen record
 * and ends with a first update.
 */
#include "engine/input/Input.hpp"
#include "engine/physics/Physics.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"

namespace gameplay {

using engine::Object;
using engine::Quat;
using engine::Vec3;
using vehicle_sim::Ease;
using vehicle_sim::QVC_Main;

void QVS_Camera::EnterThirdPerson() {
  // The index isn't checked here, so it must already name a record.
  QVS_ThirdPersonCamera& view = qvs_thirdPersonCameras[static_cast<size_t>(thirdPersonCameraIndex_)];
  view.tiltAngle = 0;
  view.obstacleTranslation = {};
  activeCamera_->near = view.cameraClippingPlanesNear;
  activeCamera_->far = view.cameraClippingPlanesFar;
  // Adds the helmet's layer to those the camera shows and leaves the other bits as they are.
  activeCamera_->layers |= 1u << kit_->layers->layerHelmet;
  // The view sets its place in world coordinates, so it must not also be carried along by a
  // parent.
  GetObject().SetParent(nullptr, engine::Keep::World);
  const Object& car = *goVehicleTarget;
  GetObject().SetPositionAndRotation(car.Position() + car.Forward() * 20, car.Rotation());
  targetFieldOfView_ = view.maximumFOV;
  UpdateThirdPerson();
}

/// Where the view stands: behind the car, or before it when it has driven backwards for a while.
float QVS_Camera::ViewAngle() {
  // A start time of 0 means that the clock isn't running. A car that begins to reverse at 10 s
  // gets the view from before it once 11.5 s have passed; a change of direction sooner than that
  // restarts the count. In neutral both clocks stop, but the side last chosen stays.
  constexpr double kBackwards = 1.5, kForwards = 1;  // s
  const double now = GetWorld().Time();
  const auto since = [now](double& begin) {
    if (begin == 0) begin = now;
    return now - begin;
  };
  if (direction_ < 0) {
    forwardTime_ = 0;
    if (since(backTime_) > kBackwards) viewAngle_ = -180;
  } else if (direction_ > 0) {
    backTime_ = 0;
    if (since(forwardTime_) > kForwards) viewAngle_ = 0;
  } else {
    backTime_ = forwardTime_ = 0;
  }
  // The drag is added to the result and not stored in viewAngle_, so the view returns to its side
  // when the drag fades.
  return viewAngle_ + (useDragHandler ? dragX_ : 0);
}

/// In the air the view stops turning with the car; it follows again a second after the landing, or when the player
/// drives on.
void QVS_Camera::CheckCrash(bool isGrounded) {
  const double now = GetWorld().Time();
  if (isGrounded) {
    // An endCrashTime_ of 0 means that the landing hasn't been noted yet. Noting it once starts
    // the second of waiting; without the check each frame on the ground would start it anew.
    if (isCrashing_ && endCrashTime_ == 0) {
      endCrashTime_ = now;
    } else if (now > endCrashTime_ + 1) {
      isCrashing_ = false;
      startCrashTime_ = 0;
    }
    const bool drivesOn = qvcMainPlayer_ && qvcMainPlayer_->throttleInput > 0.9f;
    // Above 40 km/h, about 11 m/s, or with nearly full throttle the wait is cut short.
    if (rigidbodyPlayer_->velocity.Length() * 3.6f > 40 || drivesOn) isCrashing_ = false;
  } else if (!isCrashing_ && startCrashTime_ == 0) {
    // With no start noted, the first frame in the air only notes the time, so that a hop of less
    // than 0.1 s, as over a bump, doesn't stop the view.
    startCrashTime_ = now;
  } else if (now > startCrashTime_ + 0.1) {
    isCrashing_ = true;
    // Cleared so that the next landing is timed afresh.
    endCrashTime_ = 0;
  }
}

void QVS_Camera::UpdateThirdPerson() {
  // This also catches the -1 that SelectCameraType stores when there are no records.
  if (thirdPersonCameraIndex_ < 0 || static_cast<size_t>(thirdPersonCameraIndex_) >= qvs_thirdPersonCameras.size()) {
    thirdPersonCameraIndex_ = 0;
    return ChangeCamera(1);
  }
  QVS_ThirdPersonCamera& view = qvs_thirdPersonCameras[static_cast<size_t>(thirdPersonCameraIndex_)];
  const Object& car = *goVehicleTarget;
  const QVC_Main* controller = qvcMainPlayer_.Get();
  const float seconds = GetWorld().Delta();

  // ---- which way it looks ----
  if (forwardTime_ != 0 && GetWorld().Time() - forwardTime_ <= 1)
    isCrashing_ = false;
  else if (controller && controller->qvc_driver && !controller->IsDriverAttached())
    isCrashing_ = true;
  else
    CheckCrash(!controller || controller->numWheelGrounded > 1);
  // The drag was made for the old direction, so it is dropped when the car changes between
  // forwards, neutral and backwards.
  if (std::exchange(lastDirection_, direction_) != direction_) dragX_ = dragY_ = 0;
  // The turns follow the car's rotation in the product, so they are about the car's own axes,
  // first sideways and then up or down.
  const Quat target = car.Rotation() * Quat::AxisAngle(Vec3::kUp, ViewAngle()) *
                      Quat::AxisAngle(Vec3::kRight, useDragHandler ? dragY_ : 0);
  // A higher damper makes the view lag more: 0.9 at 50 frames a second gives (1 - 0.9) * 50 *
  // 0.02, a tenth of the remaining way per frame.
  const float damper = controller ? controller->qvcVS.thirdPersonCameraRotationDamper : view.rotationDamper;
  // In the first half second of the world's time the rotation is taken over at once, so the view
  // doesn't swing in at the start. While isCrashing_ is set, it keeps its last value.
  if (GetWorld().Time() <= 0.5)
    rotation_ = target;
  else if (!isCrashing_)
    rotation_ = Blend(rotation_, target, DampValue(damper));
  // The two factors make the tilt start gently: at 25 m/s sideways it has half its full size, at
  // 0.5 m/s only 0.5 * 0.01 of it.
  const float slide = velocity_.x;
  view.tiltAngle =
      view.tiltMultiplier * view.tiltMaximum * -std::clamp(slide, -1.0f, 1.0f) * std::min(std::abs(slide) / 50, 1.0f);

  // ---- where it stands ----
  const Vec3 before = std::exchange(vehiclePosition_, BoundCenter());
  // Driving covers far less in a frame, 0.5 m at 30 m/s and 60 frames a second, so more than 10 m
  // means that the car was put elsewhere. The obstacle check is then left out for this frame.
  const bool hasJumped = Distance(before, vehiclePosition_) > 10;
  float height = 1, length = 5;
  if (controller) {
    const vehicle_sim::QVC_VehicleSettings& settings = controller->qvcVS;
    const float half = controller->vehicleExtents.z;
    height = view.height + settings.thirdPersonCameraHeightVariation;
    view.finalDistance = view.distance + 0.5f * half + settings.thirdPersonCameraDistanceVariation;
    const QVC_Main* trailer = controller->trailer_qvc_VehicleController.Get();
    if (settings.connectTrailer && trailer && controller->jointAttached) {
      // A coupled trailer moves the view back and up by its own size, so that it doesn't fill the
      // picture.
      view.finalDistance += half + 2 * trailer->vehicleExtents.z;
      height += trailer->vehicleExtents.y;
    }
    // The least distance from the middle of the car, which keeps the camera 1 m beyond its extent
    // however far the player zooms in.
    length = half + 1;
  }
  length = std::max(view.finalDistance + view.addDistance, length);
  height += view.addHieght;
  // The height follows the car's own up axis, while the way back follows the damped rotation; that
  // is why the camera swings out in a bend.
  const Vec3 place = vehiclePosition_ + car.Up() * height - rotation_ * Vec3::kForward * length;

  // ---- the wheel's zoom, from the next frame on ----
  const float wheel = GetWorld().Get<engine::Input>().Axis("Mouse ScrollWheel");
  view.targetAddDistance = std::clamp(view.targetAddDistance - seconds * view.distanceIncrement * 25 * wheel * 10,
                                      view.minTargetDistance, view.maxTargetDistance);
  Ease(view.addDistance, view.targetAddDistance, DampValue(view.addDistanceSmooth));
  // The height changes in proportion to the distance: with a height of 2 and a distance of 6, 3 m
  // more add 1 m. It can take away no more than the record's height, and a distance of 0 is
  // skipped because of the division.
  if (view.distance != 0) view.addHieght = std::max(view.addDistance * view.height / view.distance, -view.height);

  // ---- the picture ----
  Vec3 shift;
  // The controller is tested first because CheckObstacles uses qvcMainPlayer_ without a check.
  if (controller && controller->qvcVS.thirdPersonCameraCheckObstacles && view.checkObstacles && !hasJumped) {
    CheckObstacles(place, view.obstacleTranslation);
    shift = view.obstacleTranslation;
  }
  const float gyro = controller ? controller->qvcVS.gyroInput : 0;
  // At the full distance this gives pitchAngle, and nearer the view flattens: a pitchAngle of 10
  // at half the distance gives 20 * 0.5 - 10 = 0 degrees. Speed adds up to 1 degree.
  const float pitch = (view.pitchAngle + 10) * engine::Clamp01(length / view.finalDistance) - 10 +
                      std::min(rigidbodyPlayer_->velocity.Length() / 400, 1.0f);
  const float roll = view.yawAngle - std::clamp(view.tiltAngle, -view.tiltMaximum, view.tiltMaximum) - 80 * gyro;
  GetObject().SetPositionAndRotation(place + shift, rotation_ * Quat::Euler(pitch, 0, roll));
  Object& eye = activeCamera_->GetObject();
  // The eye also slides sideways, by 1 unit for 10 degrees of tilt, and eases there.
  eye.SetLocalPosition(Lerp(eye.LocalPosition(), {view.tiltAngle / 10, 0, 0}, 3 * seconds));
  constexpr float kWider = 5;  // degrees, as long as nothing shakes the view
  // With limits of 50 and 70, 75 km/h give 60 + 5 = 65 degrees; from 150 km/h on the angle stays
  // at its widest.
  targetFieldOfView_ =
      engine::Lerp(view.minimumFOV, view.maximumFOV, std::min(std::abs(speedKph_) / 150, 1.0f)) + kWider;
}

// Eases the translation towards what brings the camera in front of the obstacle. It needs a bound
// qvcMainPlayer_.
void QVS_Camera::CheckObstacles(const Vec3& cameraPosition, Vec3& obstacleTranslation) const {
  constexpr float kClear = 0.25f, kIn = 35, kOut = 2.5f;  // m beyond the obstacle; shares a second
  const Vec3 way = cameraPosition - vehiclePosition_;
  const engine::Ray ray{vehiclePosition_, way.Normalized(), way.Length()};
  // Stays zero when nothing is in the way, so the camera then eases back to its full distance.
  Vec3 target;
  for (const engine::RayHit& hit : GetWorld().Get<engine::Physics>().CastAll(ray, {.triggers = false})) {
    const Object& met = hit.collider->GetObject();
    const QVC_Main* trailer = qvcMainPlayer_->trailer_qvc_VehicleController.Get();
    const auto belongsTo = [&](const Object& vehicle) { return &met == &vehicle || met.IsBelow(vehicle); };
    // The ray starts inside the car, so hits on the car, its trailer and the objects below them
    // must be passed over.
    if (belongsTo(*goVehicleTarget) || (trailer && belongsTo(trailer->GetObject()))) continue;
    const Vec3 back = hit.point - cameraPosition;  // the obstacle nearest to the car decides
    // The vector points from the camera to the car, so the addition ends on the car's side of the
    // obstacle: with the camera 5 m away and a wall at 3 m, it moves 2.25 m and stands at 2.75 m.
    target = back + back.Normalized() * kClear;
    break;
  }
  // Coming in is much quicker than going out, so that a wall hides the car only briefly and the
  // view doesn't jump back after it.
  const bool closer = target.SquaredLength() > obstacleTranslation.SquaredLength();
  Ease(obstacleTranslation, target, (closer ? kIn : kOut) * GetWorld().Delta());
}

}  // namespace gameplay
