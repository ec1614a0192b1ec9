// Casts all ray sensors in batches at the end of each physics step.
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {

// Works in two passes: the first builds and casts the rays of all pairs, the second lets each pair
// evaluate its own two hits. Inputs() merges the resulting readings, and the brake-to-steering
// values from its last call raise the sensor gains here. A car heading for its pit stop returns
// before any cast, with both hit flags cleared and rayCastReductor at 1.
void QVAI_Main::Raycasts() {
  QVAICore& core = qvaiCore;
  QVAICore_VehicleSettings& settings = core.qvaiVS;
  core.hitsWithVehicle = core.hitVehicle = false;
  core.rayCastReductor = 1;
  if (core.waypointStatus == WaypointStatus::goToPitstop) return;
  GetRealNextWaypoint();
  const auto here = static_cast<size_t>(core.closerwaypointIndex);
  const float width = core.currentForwardRoadWidth = here < Path().raceWidths.size() ? Path().raceWidths[here] : 0;
  // The gain falls with the square of the road width: with a limit of 10 m, a 5 m road keeps a
  // quarter of it, and a 12 m road keeps it all. A waypoint without a stored width counts as 0 m,
  // which turns the gain off.
  const auto onRoad = [&](float amount, float wide) { return amount * std::min(Square(width / wide), 1.0f); };
  core.raycastInputSteerObstacleAmount = onRoad(settings.raycastInputSteerObstacleAmount,
                                                settings.reduceRaycastInputSteerObstacleIfRoadWidthLessThanValue);
  core.raycastInputSteerVehicleAmount =
      onRoad(settings.raycastInputSteerVehicleAmount, settings.reduceRaycastInputSteerVehicleIfRoadWidthLessThanValue);
  const auto increase = [&](float steering, float onObstacle, float onVehicle) {
    core.raycastInputSteerObstacleAmount *= Lerp(1.0f, onObstacle, steering);
    core.raycastInputSteerVehicleAmount *= Lerp(1.0f, onVehicle, steering);
  };
  increase(core.currentSafetyDistanceBrakeToSteering, settings.safetyDistanceBrakeToSteeringObstacleIncrement,
           settings.safetyDistanceBrakeToSteeringVehicleIncrement);
  increase(core.currentRaycastBrakeToSteering, settings.raycastBrakeToSteeringObstacleIncrement,
           settings.raycastBrakeToSteeringVehicleIncrement);

  auto& physics = GetWorld().Get<engine::Physics>();
  const Pose root = (core.rayCastPivot ? *core.rayCastPivot : GetObject()).GetPose();
  std::vector<QVAICore_VehicleRay>& pairs = settings.vehicleRay;
  // Pair i owns elements 2 * i and 2 * i + 1 of both arrays, so each hit lands at the index of its
  // ray.
  std::array<engine::Ray, 2 * kRayPairCount> rays;
  std::array<RayHit, 2 * kRayPairCount> hits;
  const Object* trailer = rearRaysMoved_ ? Car()->Trailer().controller : nullptr;  // it may have been destroyed
  for (size_t i = 0; i < kRayPairCount; ++i) {
    const bool isOnTrailer = trailer && pairs[i].rayIndex == RayIndex::SideRear;
    pairs[i].RunArrayRay(core, isOnTrailer ? trailer->GetPose() : root, std::span(rays).subspan(2 * i).first<2>());
  }
  // Adjacent pairs with the same layer mask share one broad-phase query.
  for (size_t first = 0, end = 1; first < kRayPairCount; first = end++) {
    while (end < kRayPairCount && pairs[end].obstacle_Layers == pairs[first].obstacle_Layers) ++end;
    // Masks A, A, B give one query of four rays and one of two.
    physics.CastBundle(std::span(rays).subspan(2 * first, 2 * (end - first)),
                       {.layers = pairs[first].obstacle_Layers, .ignore = GetBody()}, &hits[2 * first]);
  }

  // Infinity stands for no vehicle and keeps the final comparison false. A reading of 0 also means
  // no vehicle, so it must not enter the minimum.
  float nearest = std::numeric_limits<float>::infinity();
  for (size_t i = 0; i < kRayPairCount; ++i) {
    QVAICore_VehicleRay& pair = pairs[i];
    const bool isLong = pair.rayIndex == RayIndex::FrontCenterVehicle || pair.rayIndex == RayIndex::FrontParallelLong;
    // Skipping RunRay() also keeps the pair's older readings out of the nearest distance.
    if (isLong && static_cast<float>(core.totalWPPassed) < settings.activeRaycastAfterWP) continue;
    pair.RunRay(core, Path().qvaiWaypointNavigator, std::span(hits).subspan(2 * i).first<2>(), *layers_);
    for (const RayParameters& side : pair.sides)
      if (side.reading.vehicleDistance > 0)
        core.hitVehicleDistance = nearest = std::min(nearest, side.reading.vehicleDistance);
  }
  core.hitVehicle = nearest < settings.minVehicleDistance;
}

// The layer index is shifted into a mask, so only objects on the obstacle layer count.
bool QVAI_Main::HitsObstacle(const Vec3& from, const Vec3& direction, float length) const {
  return static_cast<bool>(
      GetWorld().Get<engine::Physics>().Cast({from, direction, length}, {.layers = 1u << layers_->layerObstacle}));
}

/// Smooths the switch between free-road and traffic behaviour.
void QVAI_Main::HitVehicleParam() {
  constexpr float kRate = 0.1f;  // per step
  Ease(qvaiCore.hitVehicleParam, qvaiCore.hitVehicle ? 1.0f : 0.0f, kRate * qvaiCore.fixed_time_dt);
}

}  // namespace vehicle_sim
