// Camera collision: ray casts keep walls from coming between the car and the camera.
#include "engine/physics/Physics.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"

namespace gameplay {

using engine::Vec3;

namespace {

constexpr float kClearance = 0.25f;  // m that the camera keeps from walls and from the car

/// The offset that moves `to` in front of the first obstacle on the ray, ignoring the car and its trailer; or zero.
Vec3 ObstacleOffset(const vehicle_sim::QVC_Main& car, const Vec3& from, const Vec3& to) {
  const engine::Ray ray{from, (to - from).Normalized(), Distance(from, to)};
  const engine::RayFilter filter{.triggers = false, .ignore = car.GetObject().Get<engine::Body>()};
  for (const engine::RayHit& hit : car.GetWorld().Get<engine::Physics>().CastAll(ray, filter)) {
    const auto belongsTo = [&met = hit.collider->GetObject()](const vehicle_sim::QVC_Main* vehicle) {
      return vehicle && (&met == &vehicle->GetObject() || met.IsDescendantOf(vehicle->GetObject()));
    };
    if (!belongsTo(&car) && !belongsTo(car.trailer_qvc_VehicleController.Get()))
      return hit.point - to - ray.direction * kClearance;
  }
  return {};
}

}  // namespace

Vec3 QVS_Camera::CheckObstacles(const Vec3& camPos, Vec3& obstacleTranslation) const {
  constexpr float kPullInRate = 35;  // per second
  constexpr float kPullOutRate = 2.5f;
  const Vec3 target = ObstacleOffset(*qvcMainPlayer, vehiclePosition_, camPos);
  const bool closer = target.SquaredLength() > obstacleTranslation.SquaredLength();
  vehicle_sim::Ease(obstacleTranslation, target, (closer ? kPullInRate : kPullOutRate) * GetWorld().Delta());
  Vec3 position = camPos + obstacleTranslation;

  // The way in leads through the car's body, so it rises above the roof within its first metre.
  const Vec3 halfHeight = Vec3::kUp * qvcMainPlayer->vehicleExtents.y;
  const float roof = vehiclePosition_.y + 2 * halfHeight.y + kClearance;
  position.y = engine::Lerp(position.y, std::max(position.y, roof), obstacleTranslation.Length());

  // However quickly it comes in, a swing can be quicker; no frame may show a wall from behind.
  return position + ObstacleOffset(*qvcMainPlayer, vehiclePosition_ + halfHeight, position);
}

}  // namespace gameplay
