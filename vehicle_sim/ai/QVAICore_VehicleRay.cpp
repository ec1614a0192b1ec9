#include "vehicle_sim/ai/QVAICore_VehicleRay.hpp"

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/ai/QVAICore.hpp"
#include "vehicle_sim/ai/QVAICore_ExposedElements.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"
#include "vehicle_sim/paths/QVAICore_TerrainLayersManager.hpp"
#include "vehicle_sim/paths/QVAICore_WaypointNavigator.hpp"

namespace vehicle_sim {

/// What one ray met.
struct QVAICore_VehicleRay::Sight {
  const RayHit& hit;
  bool isVehicle;
  float length;       ///< m that the ray has for such a thing
  float distance;     ///< 0 to 1 of that
  float closing = 0;  ///< km/h by which it comes nearer
  bool isCalm;        ///< neither of them is fast: speeds and safety distances don't matter
  const QVAICore_ExposedElements* mind;
  const std::vector<QVAICore_WaypointNavigator>& path;

  float Closeness(float exponent) const { return exponent == 0 ? 1 : 1 - std::pow(distance, exponent); }
  /// How much it counts, 0 to 1; below 0 when it doesn't matter at all.
  float Weigh(const QVAICore& core, const Answer& answer, float brakes) const;
  /// A distance to keep: 1 when the two touch, 0 from there on.
  float Nearer(float than, float exponent) const {
    const float radius = std::min(than, length);
    return isCalm || hit.distance >= radius ? 0 : std::pow(1 - hit.distance / radius, exponent);
  }
};

namespace {

/// On painted land it depends on the place.
int LayerOf(const RayHit& hit, const QVAICore_LayerManager& layers) {
  const Object& object = hit.collider->GetObject();
  if (object.layer == layers.layerTerrain)
    if (const auto* terrain = object.Get<QVAICore_TerrainLayersManager>())
      return terrain->GetTerrainLayerIdx(hit.point);
  return object.layer;
}

/// One direction, turned by so many degrees towards another that stands square to it.
Vec3 Turned(const Vec3& from, const Vec3& towards, float degrees) {
  return degrees == 0 ? from : from * std::cos(degrees * kDegrees) + towards * std::sin(degrees * kDegrees);
}

/// How much longer a ray gets with speed.
float Grow(float length, bool active, float fraction, float exponent, float speed, float least) {
  if (active && fraction != 0) length *= std::pow(Clamp01(speed / fraction), exponent);
  return std::max(length, least);
}

/// Whether the path leads there, so that it matters.
bool IsOnPath(const QVAICore& core, const std::vector<QVAICore_WaypointNavigator>& path, const RayHit& hit,
              float away) {
  const int count = static_cast<int>(path.size());
  if (core.rigidSpeed_kph <= core.qvaiVS.maximumSpeedLimit_kph / 15 || core.direction != 1 || count == 0) return true;
  int index =
      (core.instanceIndex == 0 ? core.waypointRaceIndex : core.waypointPitstopIndex) + CutToInt(hit.distance / 5);
  if (index >= count) index -= count;
  for (int point : {index, index > 0 ? index - 1 : count - 1}) {
    const Vec3& place = path[static_cast<size_t>(std::clamp(point, 0, count - 1))]
                            .valuesList[static_cast<size_t>(core.used_navigatorPresetIndexPath)]
                            .originalPostion;
    const float distance = Distance(hit.point, place);
    if (distance < away || Distance(hit.point, core.position) < distance) return true;
  }
  return false;
}

}  // namespace

void QVAICore_VehicleRay::Link(RayIndex index, const Object& car, const QVAICore_LayerManager& layers) {
  rayIndex = index;
  const auto bit = [](int layer) { return 1u << layer; };
  switch (index) {
    case RayIndex::FrontCenterObstacle: obstacle_Layers = bit(layers.layerObstacle); break;
    case RayIndex::FrontCenterVehicle: obstacle_Layers = bit(layers.layerTrigger); break;
    case RayIndex::OffRoad:
      obstacle_Layers = bit(layers.layerRoad) | bit(layers.layerCurb) | bit(layers.layerOffroad) |
                        bit(layers.layerObstacle) | bit(layers.layerTerrain);
      break;
    default: obstacle_Layers = bit(layers.layerTrigger) | bit(layers.layerObstacle);
  }
  const std::string name = NamesOf(index)[static_cast<size_t>(index)];
  for (int side : {0, 1})
    if (Object* found = car.Find("RayCastPivot/" + name + (side ? "R" : "L"))) pivots[side] = *found;
}

void QVAICore_VehicleRay::RunArrayRay(const QVAICore& core, const Pose& root, std::span<engine::Ray, 2> rays) {
  for (engine::Ray& ray : rays) ray.length = 0;
  if (!on || !pivots[0] || !pivots[1]) return;
  const float speed = core.normalizedSpeed, steer = core.steeringAngle;
  finalLengthOnVehicle =
      Grow(lengthOnVehicle, lengthOnVehicleDependsOnSpeedActive, lengthOnVehicleDependsOnSpeedFraction,
           lengthOnVehicleDependsExp, speed, minLengthInLowSpeedVehicle);
  finalLengthOnObstacle =
      Grow(lengthOnObstacle, lengthOnObstacleDependsOnSpeedActive, lengthOnObstacleDependsOnSpeedFraction,
           lengthOnObstacleDependsExp, speed, minLengthInLowSpeedObstacle);
  if (lengthDepOnSteeringAngleActive) {
    const float shorter = lengthDepOnSteeringAngle * speed * std::abs(steer) * 0.1f;
    finalLengthOnVehicle = Lerp(finalLengthOnVehicle, minLengthInLowSpeedVehicle, shorter);
    finalLengthOnObstacle = Lerp(finalLengthOnObstacle, minLengthInLowSpeedObstacle, shorter);
  }
  const bool looksBack = dipendenceFromDirection && core.direction < 0;
  const Vec3 right = root.rotation * Vec3::kRight, up = root.rotation * Vec3::kUp,
             forward = root.rotation * Vec3::kForward;
  const float turn =
      steeringDirectionDep ? steer * steeringDirectionDepValue * (1 + 4 * Clamp01(speed)) * (looksBack ? -1 : 1) : 0;
  const float pitch = verticalAngle * (1 - Clamp01(verticalAngleDependenceFromSpeed * speed));

  for (int side : {0, 1}) {
    const float outwards = side ? 1.0f : -1.0f;
    RayParameters& own = sides[side];
    Vec3 place = pivots[side]->LocalPosition();
    if (looksBack) place.z = -place.z;
    if (rayIndex == RayIndex::OffRoad) place.x -= outwards * own.addOffRoadDistance;
    own.pivotPos = root.position + right * place.x + up * place.y + forward * place.z;
    // Towards the inside of a bend it turns fully.
    const float yaw = (steer * outwards > 0 ? turn : turn / 5) + outwards * rayAngle;
    own.direction = Turned(forward, right, yaw);
    if (verticalAngle != 0) own.direction = (own.direction + Turned(forward, -up, pitch)).Normalized();
    if (looksBack) own.direction = up * (2 * Dot(up, own.direction)) - own.direction;
    rays[static_cast<size_t>(side)] = {own.pivotPos, own.direction,
                                       std::max(finalLengthOnVehicle, finalLengthOnObstacle)};
  }
}

// ---- what they see ----

float QVAICore_VehicleRay::Sight::Weigh(const QVAICore& core, const Answer& answer, float brakes) const {
  if (hit.distance > length || (answer.onlyOnPath && !IsOnPath(core, path, hit, answer.fromPath))) return -1;
  float weight = Closeness(answer.distExp);
  if (answer.bySpeed && answer.speedRange != 0 && hit.collider->GetBody() && !isCalm)
    weight *= closing <= 0
                  ? 0
                  : std::pow(std::min(Square(closing / answer.speedRange), 1.0f) * (1 + 0.1f * Clamp01(brakes)),
                             answer.speedExp);
  return weight;
}

QVAICore_VehicleRay::Answer QVAICore_VehicleRay::Braking(bool onVehicle) const {
  return {onVehicle ? brakeVariationOnVehicle : brakeVariationOnObstacle,
          otherSpeedDependenceBrake,
          speedRangeBrake,
          speedDepParamBrakeExp,
          distExpBrake,
          onVehicle ? activeOnlyOnPathVehicleBrake : activeOnlyOnPathObstacleBrake,
          onVehicle ? distanceFromWaypointVehicleBrake : distanceFromWaypointObstacleBrake};
}

QVAICore_VehicleRay::Answer QVAICore_VehicleRay::Steering(bool onVehicle) const {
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
    const float sign = i ? -1.0f : 1.0f;
    side.seen = {};
    const int layer = on && hit ? LayerOf(hit, layers) : layers.layerRoad;
    if (rayIndex == RayIndex::OffRoad) {
      if (layer != layers.layerRoad)
        side.seen.inputSteeringObstacle =
            (layer == layers.layerCurb ? steeringVariationOnVehicle : steeringVariationOnObstacle) *
            static_cast<float>(core.direction) * 30;
      ApplyOffRoad(core, side, sign);
      continue;
    }
    const bool isVehicle = layer == layers.layerTrigger;
    core.hitsWithVehicle |= isVehicle && rayIndex <= RayIndex::FrontParallelLong;
    if (isVehicle || layer == layers.layerObstacle || layer == layers.layerOffroad) {
      const Body* other = hit.collider->GetBody();
      const Vec3 theirs = other ? other->velocity : Vec3{};
      const float length = isVehicle ? finalLengthOnVehicle : finalLengthOnObstacle;
      // Others notice the car itself with its first trigger; what else it carries makes it seem nearer.
      const bool isWhole = !isVehicle || hit.collider->GetObject().name == "Trigger Collider 1";
      constexpr float kSlow = 20, kStill = 5;  // m/s
      See(core,
          {.hit = hit,
           .isVehicle = isVehicle,
           .length = length,
           .distance = length > 0 ? Clamp01(hit.distance * (isWhole ? 1 : 0.5f) / length) : 0,
           .closing = Dot(theirs - core.velocity, (side.pivotPos - hit.point).Normalized()) * QVS_Utility::ms_to_kph,
           .isCalm = core.velocity.SquaredLength() <= Square(kSlow) && theirs.SquaredLength() <= Square(kStill),
           .mind = other ? other->GetObject().Get<QVAICore_ExposedElements>() : nullptr,
           .path = path},
          side, sign);
    }
    ApplyInputs(core, side);
  }
}

void QVAICore_VehicleRay::See(QVAICore& core, const Sight& sight, RayParameters& side, float sign) const {
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  RayParameters::Seen& seen = side.seen;
  const bool isVehicle = sight.isVehicle;
  if (affectsBrake) {
    side.approachingBrake = sight.closing > 0 && !sight.isCalm;
    const Answer answer = Braking(isVehicle);
    const float weight = sight.Weigh(core, answer, sight.mind ? sight.mind->brakeInput : 0);
    if (weight >= 0) {
      (isVehicle ? seen.inputBrakeVehicle : seen.inputBrakeObstacle) =
          weight * answer.gain * 300 * settings.raycastInputThrottleBrakeGlobalSensitivity;
      if (isVehicle) seen.vehicleDistance = sight.hit.distance;
      if (settings.safetyDistanceFrontActive)
        seen.safetyDistanceBrakeInput =
            10 * settings.safetyDistanceFrontCorrection *
            sight.Nearer(Lerp(settings.safetyDistanceFrontMin, settings.safetyDistanceFrontMax, core.normalizedSpeed),
                         settings.safetyDistanceFrontExp);
    }
  }
  if (!affectsSteering) return;
  side.approachingSteering = sight.closing > 0 && !sight.isCalm;
  const Answer answer = Steering(isVehicle);
  const float weight = sight.Weigh(core, answer, 0);
  if (weight < 0) return;
  const float away = sign * static_cast<float>(core.direction);
  const float steer = away * weight * answer.gain * 4;
  if (isVehicle) {
    seen.inputSteeringVehicle = steer * core.raycastInputSteerVehicleAmount;
    seen.vehicleDistance = sight.hit.distance;
    if (sight.mind && settings.otherVehicleSteeringAmpActive && rayIndex >= RayIndex::SideFrontFwd)
      seen.inputSteeringVehicle +=
          settings.otherVehicleSteeringAmpAmount * 100 * sight.Closeness(distExpSteering) *
          (sign > 0 ? sight.mind->totalRaycastSteeringInputL : sight.mind->totalRaycastSteeringInputR);
  } else {
    seen.inputSteeringObstacle = steer * core.raycastInputSteerObstacleAmount;
  }
  if (!settings.safetyDistanceLateralActive) return;
  seen.safetyDistanceSteeringInput =
      away *
      (isVehicle ? settings.safetyDistanceVehicleLateralCorrection : settings.safetyDistanceObstacleLateralCorrection) *
      sight.Nearer(isVehicle ? settings.safetyDistanceVehicleLateral : settings.safetyDistanceObstacleLateral,
                   settings.safetyDistanceLateralExp);
}

// ---- what comes of it ----

namespace {

void Smooth(float& value, float towards, bool active, float damper, const QVAICore& core) {
  if (active && std::abs(value - towards) > 0.001f)
    Damp(value, towards, damper, core.fixed_time_dt);
  else
    value = towards;
}

}  // namespace

void QVAICore_VehicleRay::ApplyInputs(const QVAICore& core, RayParameters& side) const {
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  const RayParameters::Seen& seen = side.seen;
  if (on && affectsSteering) {
    const bool isNearing = side.approachingSteering;
    Smooth(side.inputSteeringVehicleSmoothed, seen.inputSteeringVehicle, settings.raycastSteeringVehicleDamperActive,
           isNearing ? settings.raycastSteeringVehicleApproachingDamperValue
                     : settings.raycastSteeringVehicleMovingAwayDamperValue,
           core);
    Smooth(side.inputSteeringObstacleSmoothed, seen.inputSteeringObstacle, settings.raycastSteeringObstacleDamperActive,
           isNearing ? settings.raycastSteeringObstacleApproachingDamperValue
                     : settings.raycastSteeringObstacleMovingAwayDamperValue,
           core);
    Smooth(side.safetyDistanceSteeringInputSmoothed, seen.safetyDistanceSteeringInput,
           settings.safetyDistanceSteeringInputDamperActive,
           isNearing ? settings.safetyDistanceSteeringInputApproachingDamperValue
                     : settings.safetyDistanceSteeringInputMoveAwayDamperValue,
           core);
    Smooth(side.rayInputSteering, side.inputSteeringVehicleSmoothed + side.inputSteeringObstacleSmoothed,
           steeringDamperActive, steeringDamperValue, core);
  } else {
    side.rayInputSteering = side.safetyDistanceSteeringInputSmoothed = 0;
  }
  if (on && affectsBrake) {
    Smooth(side.safetyDistanceBrakeInputSmoothed, seen.safetyDistanceBrakeInput,
           settings.safetyDistanceBrakeInputDamperActive,
           side.approachingBrake ? settings.safetyDistanceBrakeInputApproachingDamperValue
                                 : settings.safetyDistanceBrakeInputMoveAwayDamperValue,
           core);
    side.rayInputBrake = core.raycastInputGasRandom * std::abs(seen.inputBrakeVehicle + seen.inputBrakeObstacle);
  } else {
    side.rayInputBrake = side.safetyDistanceBrakeInputSmoothed = 0;
  }
}

/// The look at the road's edge moves inwards until it finds the road: that far the car is off it.
void QVAICore_VehicleRay::ApplyOffRoad(const QVAICore& core, RayParameters& side, float sign) const {
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  float& moved = side.addOffRoadDistance;
  if (side.seen.inputSteeringObstacle == 0)
    moved = 0;
  else
    moved += addOffRoadDistanceIncrement * 0.1f * core.fixed_time_dt;
  const float steer = moved > 0 && moved < addOffRoadDistanceLimit
                          ? sign * side.seen.inputSteeringObstacle * moved * core.raycastInputSteerObstacleAmount
                          : 0;
  Smooth(side.inputSteeringObstacleSmoothed, steer, settings.raycastSteeringObstacleDamperActive,
         settings.raycastSteeringObstacleApproachingDamperValue, core);
  Smooth(side.rayInputSteering, side.inputSteeringObstacleSmoothed, steeringDamperActive, steeringDamperValue, core);
}

void QVAICore_VehicleRay::ResetRay() {
  for (RayParameters& side : sides) side = {};
}

}  // namespace vehicle_sim
