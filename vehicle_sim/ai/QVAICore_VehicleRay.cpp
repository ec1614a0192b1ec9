/*
 * Turns pairs of left and right ray sensors into avoidance steering and braking for an AI driver.
 * Link has to come first, as it finds the ray origins and the layer mask. In a physics step,
 * RunArrayRay then builds the two rays, the caller casts them, and RunRay turns the hits into raw
 * readings and smooths these into the outputs in `sides`. The order matters because RunRay judges
 * hits by the ranges that RunArrayRay stored. State also flows the other way: the off-road probe's
 * offset, updated in RunRay, shifts the origin of the next step's ray.
 */
#include "vehicle_sim/ai/QVAICore_VehicleRay.hpp"

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/ai/QVAICore.hpp"
#include "vehicle_sim/ai/QVAICore_ExposedElements.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVAICore_TerrainLayersManager.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"
#include "vehicle_sim/paths/QVAI_WaypointInstance.hpp"

namespace vehicle_sim {

/// One ray hit, with what is needed to weight it.
struct QVAICore_VehicleRay::Detection {
  // The hit and the path are held by reference, so a Detection must not outlive the RunRay call
  // that builds it.
  const RayHit& hit;
  bool isVehicle;
  float length;       ///< the ray's range for this kind of object, m
  float distance;     ///< fraction of that range
  float closing = 0;  ///< closing speed, km/h
  bool isLowSpeed;    ///< both are slow, so closing speed and safety distances are ignored
  const QVAICore_ExposedElements* otherDriver;
  const std::vector<QVAICore_WaypointNavigator>& path;

  // At half the range, exponent 2 gives 1 - 0.25 = 0.75. Exponent 0 needs its own case, since
  // pow(x, 0) is 1 and the weight would be 0 instead of constant.
  float Closeness(float exponent) const { return exponent == 0 ? 1 : 1 - std::pow(distance, exponent); }
  /// The hit's weight, 0 to 1; negative when it is to be ignored.
  float Weight(const QVAICore& core, const Response& response, float otherBrakeInput) const;
  /// How far a safety distance is violated: 1 in contact, 0 at `limit` and beyond.
  float Intrusion(float limit, float exponent) const {
    // The distance here is in metres, not the range fraction. With limit 4, a longer ray, a hit at
    // 1 m and exponent 2, the result is 0.75² = 0.56. A radius of 0 returns 0 before the division.
    const float radius = std::min(limit, length);
    return isLowSpeed || hit.distance >= radius ? 0 : std::pow(1 - hit.distance / radius, exponent);
  }
};

namespace {

/// On terrain the layer depends on the splat map at the hit point.
int LayerOf(const RayHit& hit, const QVAICore_LayerManager& layers) {
  const Object& object = hit.collider->GetObject();
  // Terrain without a layers manager falls through to the object's own layer.
  if (object.layer == layers.layerTerrain)
    if (const auto* terrain = object.Get<QVAICore_TerrainLayersManager>())
      return terrain->GetTerrainLayerIdx(hit.point);
  return object.layer;
}

/// Rotates a unit vector towards a perpendicular one.
Vec3 RotatedTowards(const Vec3& from, const Vec3& towards, float degrees) {
  // The result keeps unit length only if both inputs are unit vectors at right angles. 90 degrees
  // gives `towards` itself.
  return degrees == 0 ? from : from * std::cos(degrees * kDegrees) + towards * std::sin(degrees * kDegrees);
}

/// A ray's length, which grows with the normalised speed.
float SpeedScaledLength(float length, bool active, float fraction, float exponent, float speed, float minLength) {
  // A 40 m ray with fraction 0.5 and exponent 1.5, at normalised speed 0.25, shrinks to 40 *
  // 0.5^1.5 = 14 m. The minimum length applies even when the speed scaling is off.
  if (active && fraction != 0) length *= std::pow(Clamp01(speed / fraction), exponent);
  return std::max(length, minLength);
}

/// Whether a hit lies within `maxDistance` of the path ahead, or between the car and the path.
bool IsOnPath(const QVAICore& core, const std::vector<QVAICore_WaypointNavigator>& path, const RayHit& hit,
              float maxDistance) {
  const int count = static_cast<int>(path.size());
  constexpr float kCrawlDivisor = 15;
  // The path filter lets everything through at a crawl, in reverse or without a path. With a limit
  // of 300 km/h, a crawl is 20 km/h or less. The empty path must leave here, as the lookup below
  // needs at least one waypoint.
  if (core.rigidSpeed_kph <= core.qvaiVS.maximumSpeedLimit_kph / kCrawlDivisor || core.direction != 1 || count == 0)
    return true;
  // Estimates the waypoint beside the hit by counting waypoint spacings from the car's next
  // waypoint, which avoids a search of the whole path.
  int index = (core.instanceIndex == 0 ? core.waypointRaceIndex : core.waypointPitstopIndex) +
              TruncateToInt(hit.distance / QVAI_WaypointInstance::kSpacing);
  if (index >= count) index -= count;
  // Tests the estimated waypoint and the one before it, which for index 0 is the last. The clamp
  // keeps the lookup in bounds if a single wrap was not enough.
  for (int point : {index, index > 0 ? index - 1 : count - 1}) {
    const Vec3& position = path[static_cast<size_t>(std::clamp(point, 0, count - 1))]
                               .valuesList[static_cast<size_t>(core.used_navigatorPresetIndexPath)]
                               .originalPostion;
    const float distance = Distance(hit.point, position);
    // A hit nearer to the car than to the waypoint also counts: with a maximum of 3 m, a hit 6 m
    // from the waypoint but 5 m from the car is accepted.
    if (distance < maxDistance || Distance(hit.point, core.position) < distance) return true;
  }
  return false;
}

}  // namespace

void QVAICore_VehicleRay::Link(RayIndex index, const Object& car, const QVAICore_LayerManager& layers) {
  rayIndex = index;
  const auto bit = [](int layer) { return 1u << layer; };
  // The centre front pairs each look for one kind of object, so neither kind can hide the other
  // from its pair. The off-road probe must also see the road itself, because hitting it is what
  // ends the correction.
  switch (index) {
    case RayIndex::FrontCenterObstacle: obstacle_Layers = bit(layers.layerObstacle); break;
    case RayIndex::FrontCenterVehicle: obstacle_Layers = bit(layers.layerTrigger); break;
    case RayIndex::OffRoad:
      obstacle_Layers = bit(layers.layerRoad) | bit(layers.layerCurb) | bit(layers.layerOffroad) |
                        bit(layers.layerObstacle) | bit(layers.layerTerrain);
      break;
    default: obstacle_Layers = bit(layers.layerTrigger) | bit(layers.layerObstacle);
  }
  // The enum value indexes the name list, so both must keep the same order. The left FrontOblique
  // origin, for example, is "RayCastPivot/FrontObliqueL". An origin that is not found leaves its
  // pivot unchanged; while one is null, RunArrayRay disables the whole pair.
  const std::string name = NamesOf(index)[static_cast<size_t>(index)];
  for (int side : {0, 1})
    if (Object* found = car.Find("RayCastPivot/" + name + (side ? "R" : "L"))) pivots[side] = *found;
}

void QVAICore_VehicleRay::RunArrayRay(const QVAICore& core, const Pose& root, std::span<engine::Ray, 2> rays) {
  // Cleared before the early return, so that a disabled pair does not keep the lengths of an
  // earlier step.
  for (engine::Ray& ray : rays) ray.length = 0;
  if (!on || !pivots[0] || !pivots[1]) return;
  const float speed = core.normalizedSpeed;
  const float steer = core.steeringAngle;
  finalLengthOnVehicle =
      SpeedScaledLength(lengthOnVehicle, lengthOnVehicleDependsOnSpeedActive, lengthOnVehicleDependsOnSpeedFraction,
                        lengthOnVehicleDependsExp, speed, minLengthInLowSpeedVehicle);
  finalLengthOnObstacle =
      SpeedScaledLength(lengthOnObstacle, lengthOnObstacleDependsOnSpeedActive, lengthOnObstacleDependsOnSpeedFraction,
                        lengthOnObstacleDependsExp, speed, minLengthInLowSpeedObstacle);
  if (lengthDepOnSteeringAngleActive) {
    constexpr float kPerDegree = 0.1f;
    // Share of the way from the speed-scaled length to the minimum. A setting of 0.5 at normalised
    // speed 0.8 and 10 degrees gives 0.4, so a 30 m ray with a 5 m minimum becomes 20 m.
    const float shorter = lengthDepOnSteeringAngle * speed * std::abs(steer) * kPerDegree;
    finalLengthOnVehicle = Lerp(finalLengthOnVehicle, minLengthInLowSpeedVehicle, shorter);
    finalLengthOnObstacle = Lerp(finalLengthOnObstacle, minLengthInLowSpeedObstacle, shorter);
  }
  const bool looksBack = dipendenceFromDirection && core.direction < 0;
  const Vec3 right = root.rotation * Vec3::kRight;
  const Vec3 up = root.rotation * Vec3::kUp;
  const Vec3 forward = root.rotation * Vec3::kForward;
  float steeringYaw = 0;
  constexpr float kYawPerSpeed = 4;
  // 10 degrees of steering with a setting of 0.2 at half the top speed gives 10 * 0.2 * 3 = 6
  // degrees. The sign flips for a backward ray because the half-turn below also swaps left and
  // right.
  if (steeringDirectionDep)
    steeringYaw = steer * steeringDirectionDepValue * (1 + kYawPerSpeed * Clamp01(speed)) * (looksBack ? -1 : 1);
  // The downward tilt fades with speed: 4 degrees with a dependence of 1 becomes 2 at half the top
  // speed.
  const float pitch = verticalAngle * (1 - Clamp01(verticalAngleDependenceFromSpeed * speed));

  for (int side : {0, 1}) {
    const float outwards = side ? 1.0f : -1.0f;
    RayParameters& sensor = sides[side];
    Vec3 position = pivots[side]->LocalPosition();
    if (looksBack) position.z = -position.z;
    // Moves the probe inwards by the offset that ApplyOffRoad accumulated in earlier steps.
    if (rayIndex == RayIndex::OffRoad) position.x -= outwards * sensor.addOffRoadDistance;
    // The pivot's local position is applied along the axes of `root`, so the ray follows that
    // pose.
    sensor.pivotPos = root.position + right * position.x + up * position.y + forward * position.z;
    constexpr float kOuterYawDivisor = 5;  // the sensor on the outside of a corner turns a fifth as far
    // With 6 degrees of steering yaw to the right and a ray angle of 10, the right sensor points
    // 16 degrees right and the left one 8.8 degrees left.
    const float yaw = (steer * outwards > 0 ? steeringYaw : steeringYaw / kOuterYawDivisor) + outwards * rayAngle;
    sensor.direction = RotatedTowards(forward, right, yaw);
    // The normalised sum bisects the yawed and the pitched direction: 10 degrees of yaw and 4 of
    // pitch give about 5 across and 2 down.
    if (verticalAngle != 0) sensor.direction = (sensor.direction + RotatedTowards(forward, -up, pitch)).Normalized();
    // Keeps the vertical part and negates the horizontal one, a half-turn about the up axis that
    // preserves the downward tilt.
    if (looksBack) sensor.direction = up * (2 * Dot(up, sensor.direction)) - sensor.direction;
    // One ray serves both kinds of object, so it takes the longer range. Weight later drops hits
    // beyond the range for their own kind.
    rays[static_cast<size_t>(side)] = {sensor.pivotPos, sensor.direction,
                                       std::max(finalLengthOnVehicle, finalLengthOnObstacle)};
  }
}

// ---- evaluating hits ----

float QVAICore_VehicleRay::Detection::Weight(const QVAICore& core, const Response& response,
                                             float otherBrakeInput) const {
  // -1 differs from 0: an ignored hit leaves the readings untouched, while a hit of weight 0 still
  // records the car's distance and can violate a safety distance.
  if (hit.distance > length || (response.onlyOnPath && !IsOnPath(core, path, hit, response.maxPathDistance))) return -1;
  const float weight = Closeness(response.distExp);
  // Objects without a body, such as fixed obstacles, are weighted by distance alone.
  if (!response.bySpeed || response.speedRange == 0 || !hit.collider->GetBody() || isLowSpeed) return weight;
  if (closing <= 0) return 0;
  constexpr float kOtherBrakingBoost = 0.1f;
  // Closing at 30 km/h with a range of 60 gives 0.25, or 0.275 if the other car brakes fully. The
  // cap comes before the boost, so the urgency can reach 1.1.
  const float urgency =
      std::min(Square(closing / response.speedRange), 1.0f) * (1 + kOtherBrakingBoost * Clamp01(otherBrakeInput));
  return weight * std::pow(urgency, response.speedExp);
}

QVAICore_VehicleRay::Response QVAICore_VehicleRay::BrakingResponse(bool onVehicle) const {
  // The values are positional and must follow the field order of Response. Gain and path filter
  // differ between cars and obstacles; the speed and distance settings are shared.
  return {onVehicle ? brakeVariationOnVehicle : brakeVariationOnObstacle,
          otherSpeedDependenceBrake,
          speedRangeBrake,
          speedDepParamBrakeExp,
          distExpBrake,
          onVehicle ? activeOnlyOnPathVehicleBrake : activeOnlyOnPathObstacleBrake,
          onVehicle ? distanceFromWaypointVehicleBrake : distanceFromWaypointObstacleBrake};
}

QVAICore_VehicleRay::Response QVAICore_VehicleRay::SteeringResponse(bool onVehicle) const {
  return {onVehicle ? steeringVariationOnVehicle : steeringVariationOnObstacle,
          otherSpeedDependenceSteering,
          speedRangeSteering,
          speedDepParamSteeringExp,
          distExpSteering,
          onVehicle ? activeOnlyOnPathVehicleSteering : activeOnlyOnPathObstacleSteering,
          onVehicle ? distanceFromWaypointVehicleSteering : distanceFromWaypointObstacleSteering};
}

void QVAICore_VehicleRay::RunRay(QVAICore& core, const std::vector<QVAICore_WaypointNavigator>& path,
                                 std::span<const RayHit, 2> hits, const QVAICore_LayerManager& layers) {
  for (int i : {0, 1}) {
    RayParameters& side = sides[i];
    const RayHit& hit = hits[static_cast<size_t>(i)];
    // Avoidance points away from the sensor: a hit on the left steers right, which is positive.
    const float sign = i ? -1.0f : 1.0f;
    side.reading = {};
    // A miss or a disabled pair counts as road, which yields no reading; the smoothing below still
    // runs, so earlier outputs can fade.
    const int layer = on && hit ? LayerOf(hit, layers) : layers.layerRoad;
    if (rayIndex == RayIndex::OffRoad) {
      constexpr float kOffRoadGain = 30;
      // Any surface but the road gives a reading, and 0 tells ApplyOffRoad that the probe is on
      // the road. The left or right sign is added there.
      if (layer != layers.layerRoad)
        side.reading.inputSteeringObstacle =
            (layer == layers.layerCurb ? steeringVariationOnVehicle : steeringVariationOnObstacle) *
            static_cast<float>(core.direction) * kOffRoadGain;
      ApplyOffRoad(core, side, sign);
      continue;
    }
    const bool isVehicle = layer == layers.layerTrigger;
    // Accumulates over both sides and all pairs, so it must be cleared before a new step. The
    // comparison relies on the front pairs coming first in RayIndex.
    core.hitsWithVehicle |= isVehicle && rayIndex <= RayIndex::FrontParallelLong;
    if (isVehicle || layer == layers.layerObstacle || layer == layers.layerOffroad) {
      const Body* other = hit.collider->GetBody();
      const Vec3 otherVelocity = other ? other->velocity : Vec3{};
      const float length = isVehicle ? finalLengthOnVehicle : finalLengthOnObstacle;
      // The first trigger is the car's body; hits on its other triggers count as half as far away.
      const bool isBody = !isVehicle || hit.collider->GetObject().name == "Trigger Collider 1";
      // Both conditions must hold for low speed. An object without a body has zero velocity, so
      // for it only the car's own speed decides.
      constexpr float kSlow = 20;       // m/s
      constexpr float kStationary = 5;  // m/s
      // Closing speed is the relative velocity along the line from the hit to the sensor. At 20
      // m/s behind a car doing 15 m/s it is +5 m/s, or 18 km/h; it is negative when the gap grows.
      ProcessDetection(core,
                       {.hit = hit,
                        .isVehicle = isVehicle,
                        .length = length,
                        .distance = length > 0 ? Clamp01(hit.distance * (isBody ? 1 : 0.5f) / length) : 0,
                        .closing = Dot(otherVelocity - core.velocity, (side.pivotPos - hit.point).Normalized()) *
                                   QVS_Utility::ms_to_kph,
                        .isLowSpeed = core.velocity.SquaredLength() <= Square(kSlow) &&
                                      otherVelocity.SquaredLength() <= Square(kStationary),
                        .otherDriver = other ? other->GetObject().Get<QVAICore_ExposedElements>() : nullptr,
                        .path = path},
                       side, sign);
    }
    ApplyInputs(core, side);
  }
}

void QVAICore_VehicleRay::ProcessDetection(QVAICore& core, const Detection& detection, RayParameters& side,
                                           float sign) const {
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  RayParameters::Reading& reading = side.reading;
  constexpr float kBrakeGain = 300;
  constexpr float kSafetyBrakeGain = 10;
  constexpr float kSteeringGain = 4;
  constexpr float kGiveWayGain = 100;
  const bool isVehicle = detection.isVehicle;
  if (affectsBrake) {
    // Changes only when something is detected. After the object is lost, the last value still
    // selects the damper with which the output fades.
    side.approachingBrake = detection.closing > 0 && !detection.isLowSpeed;
    const Response response = BrakingResponse(isVehicle);
    const float weight =
        detection.Weight(core, response, detection.otherDriver ? detection.otherDriver->brakeInput : 0);
    if (weight >= 0) {
      float& brake = isVehicle ? reading.inputBrakeVehicle : reading.inputBrakeObstacle;
      brake = weight * response.gain * kBrakeGain * settings.raycastInputThrottleBrakeGlobalSensitivity;
      if (isVehicle) reading.vehicleDistance = detection.hit.distance;
      // The front safety distance grows with speed: from 2 m to 10 m, it is 6 m at half the top
      // speed. It depends on the weight only in that an ignored hit skips it.
      if (settings.safetyDistanceFrontActive)
        reading.safetyDistanceBrakeInput =
            kSafetyBrakeGain * settings.safetyDistanceFrontCorrection *
            detection.Intrusion(
                Lerp(settings.safetyDistanceFrontMin, settings.safetyDistanceFrontMax, core.normalizedSpeed),
                settings.safetyDistanceFrontExp);
    }
  }
  if (!affectsSteering) return;
  side.approachingSteering = detection.closing > 0 && !detection.isLowSpeed;
  const Response response = SteeringResponse(isVehicle);
  const float weight = detection.Weight(core, response, 0);
  if (weight < 0) return;
  // Reversing inverts the effect of the steering on the car's path, so the sign flips with the
  // direction.
  const float away = sign * static_cast<float>(core.direction);
  const float steer = away * weight * response.gain * kSteeringGain;
  if (isVehicle) {
    reading.inputSteeringVehicle = steer * core.raycastInputSteerVehicleAmount;
    reading.vehicleDistance = detection.hit.distance;
    // Side sensors add a share of the other driver's own avoidance steering, taken from its total
    // for the same side. Its sign comes from that driver, so `away` is not applied. This also
    // relies on the enum order, with the side pairs after the front ones.
    if (detection.otherDriver && settings.otherVehicleSteeringAmpActive && rayIndex >= RayIndex::SideFrontFwd)
      reading.inputSteeringVehicle += settings.otherVehicleSteeringAmpAmount * kGiveWayGain *
                                      detection.Closeness(distExpSteering) *
                                      (sign > 0 ? detection.otherDriver->totalRaycastSteeringInputL
                                                : detection.otherDriver->totalRaycastSteeringInputR);
  } else {
    reading.inputSteeringObstacle = steer * core.raycastInputSteerObstacleAmount;
  }
  if (!settings.safetyDistanceLateralActive) return;
  reading.safetyDistanceSteeringInput =
      away *
      (isVehicle ? settings.safetyDistanceVehicleLateralCorrection : settings.safetyDistanceObstacleLateralCorrection) *
      detection.Intrusion(isVehicle ? settings.safetyDistanceVehicleLateral : settings.safetyDistanceObstacleLateral,
                          settings.safetyDistanceLateralExp);
}

// ---- smoothing the outputs ----

namespace {

void Smooth(float& value, float towards, bool active, float damper, const QVAICore& core) {
  // Snapping the last small difference lets the value reach its target exactly, for example 0 once
  // the road is free.
  if (active && std::abs(value - towards) > kInputSnap)
    Damp(value, towards, damper, core.fixed_time_dt);
  else
    value = towards;
}

}  // namespace

void QVAICore_VehicleRay::ApplyInputs(const QVAICore& core, RayParameters& side) const {
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  const RayParameters::Reading& reading = side.reading;
  if (on && affectsSteering) {
    const bool isApproaching = side.approachingSteering;
    Smooth(side.inputSteeringVehicleSmoothed, reading.inputSteeringVehicle, settings.raycastSteeringVehicleDamperActive,
           isApproaching ? settings.raycastSteeringVehicleApproachingDamperValue
                         : settings.raycastSteeringVehicleMovingAwayDamperValue,
           core);
    Smooth(side.inputSteeringObstacleSmoothed, reading.inputSteeringObstacle,
           settings.raycastSteeringObstacleDamperActive,
           isApproaching ? settings.raycastSteeringObstacleApproachingDamperValue
                         : settings.raycastSteeringObstacleMovingAwayDamperValue,
           core);
    Smooth(side.safetyDistanceSteeringInputSmoothed, reading.safetyDistanceSteeringInput,
           settings.safetyDistanceSteeringInputDamperActive,
           isApproaching ? settings.safetyDistanceSteeringInputApproachingDamperValue
                         : settings.safetyDistanceSteeringInputMoveAwayDamperValue,
           core);
    // A second smoothing stage over the sum of the two smoothed parts. The safety distance
    // steering stays a separate output.
    Smooth(side.rayInputSteering, side.inputSteeringVehicleSmoothed + side.inputSteeringObstacleSmoothed,
           steeringDamperActive, steeringDamperValue, core);
  } else {
    side.rayInputSteering = side.safetyDistanceSteeringInputSmoothed = 0;
  }
  if (on && affectsBrake) {
    Smooth(side.safetyDistanceBrakeInputSmoothed, reading.safetyDistanceBrakeInput,
           settings.safetyDistanceBrakeInputDamperActive,
           side.approachingBrake ? settings.safetyDistanceBrakeInputApproachingDamperValue
                                 : settings.safetyDistanceBrakeInputMoveAwayDamperValue,
           core);
    // Braking is not damped, so it responds within the step. A side has one hit per step, so at
    // most one of the two readings is nonzero.
    side.rayInputBrake = core.raycastInputGasRandom * std::abs(reading.inputBrakeVehicle + reading.inputBrakeObstacle);
  } else {
    side.rayInputBrake = side.safetyDistanceBrakeInputSmoothed = 0;
  }
}

/// The probe moves inwards until it hits the road again; the distance moved tells how far the car is off the road.
void QVAICore_VehicleRay::ApplyOffRoad(const QVAICore& core, RayParameters& side, float sign) const {
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  constexpr float kDecimetre = 0.1f;  // m
  float& moved = side.addOffRoadDistance;
  // Back on the road, the probe returns to its outer position in the next step. Otherwise it
  // creeps inwards, by 0.025 m per step with an increment of 0.25 and a step factor of 1.
  if (side.reading.inputSteeringObstacle == 0)
    moved = 0;
  else
    moved += addOffRoadDistanceIncrement * kDecimetre * core.fixed_time_dt;
  // The correction grows with the offset: a reading of 3 at 0.5 m gives 1.5 before the obstacle
  // amount. From the limit on it is 0, so a car far from any road is no longer steered by this
  // probe.
  const float steer = moved > 0 && moved < addOffRoadDistanceLimit
                          ? sign * side.reading.inputSteeringObstacle * moved * core.raycastInputSteerObstacleAmount
                          : 0;
  Smooth(side.inputSteeringObstacleSmoothed, steer, settings.raycastSteeringObstacleDamperActive,
         settings.raycastSteeringObstacleApproachingDamperValue, core);
  Smooth(side.rayInputSteering, side.inputSteeringObstacleSmoothed, steeringDamperActive, steeringDamperValue, core);
}

void QVAICore_VehicleRay::ResetRay() {
  // Clears the smoothed values and the probe offset, so that nothing sensed at the old place
  // steers or brakes the car at the new one. Pivots and layer mask stay, so Link need not run
  // again.
  for (RayParameters& side : sides) side = {};
}

}  // namespace vehicle_sim
