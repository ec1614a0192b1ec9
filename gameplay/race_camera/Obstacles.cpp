// What stands between the car and the camera.
#include "engine/physics/Physics.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"

namespace gameplay {

using engine::Vec3;

namespace {

constexpr float kClear = 0.25f;  // m that the camera keeps from walls and from the car

/// From `to` to a place before the first thing on the way there, the car and its trailer aside; zero without one.
Vec3 WayBack(const vehicle_sim::QVC_Main& car, const Vec3& from, const Vec3& to) {
  const engine::Ray ray{from, (to - from).Normalized(), Distance(from, to)};
  for (const engine::RayHit& hit : car.GetWorld().Get<engine::Physics>().CastAll(ray, {.triggers = false})) {
    const auto belongsTo = [&met = hit.collider->GetObject()](const vehicle_sim::QVC_Main* vehicle) {
      return vehicle && (&met == &vehicle->GetObject() || met.IsBelow(vehicle->GetObject()));
    };
    if (!belongsTo(&car) && !belongsTo(car.trailer_qvc_VehicleController.Get()))
      return hit.point - to - ray.direction * kClear;
  }
  return {};
}

}  // namespace

Vec3 QVS_Camera::CheckObstacles(const Vec3& camPos, Vec3& obstacleTranslation) const {
  constexpr float kIn = 35, kOut = 2.5f;  // shares of the way a second
  const Vec3 target = WayBack(*qvcMainPlayer, vehiclePosition_, camPos);
  const bool closer = target.SquaredLength() > obstacleTranslation.SquaredLength();
  vehicle_sim::Ease(obstacleTranslation, target, (closer ? kIn : kOut) * GetWorld().Delta());
  Vec3 place = camPos + obstacleTranslation;

  // The way in leads through the car's body, so it rises above the roof within its first metre.
  const Vec3 halfHeight = Vec3::kUp * qvcMainPlayer->vehicleExtents.y;
  const float roof = vehiclePosition_.y + 2 * halfHeight.y + kClear;
  place.y = engine::Lerp(place.y, std::max(place.y, roof), obstacleTranslation.Length());

  // However quickly it comes in, a swing can be quicker; no single picture may show a wall from behind.
  return place + WayBack(*qvcMainPlayer, vehiclePosition_ + halfHeight, place);
}

}  // namespace gameplay
