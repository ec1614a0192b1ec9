#pragma once
#include <span>

#include "engine/physics/Ray.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

class QVAICore_LayerManager;
struct QVAICore;
struct QVAICore_WaypointNavigator;

/// The ten pairs of sensors. Their places on the car are named like them, with "L" and "R".
enum class RayIndex {
  FrontCenterObstacle,
  FrontCenterVehicle,
  FrontOblique,
  FrontParallelShort,
  FrontParallelLong,
  SideFrontFwd,
  SideFront,
  SideCenter,
  SideRear,
  OffRoad
};
constexpr size_t kRays = 10;
constexpr auto NamesOf(RayIndex) {
  return std::to_array<const char*>({"FrontCenterObstacle", "FrontCenterVehicle", "FrontOblique", "FrontParallelShort",
                                     "FrontParallelLong", "SideFrontFwd", "SideFront", "SideCenter", "SideRear",
                                     "OffRoad"});
}

/// What one side of a pair found. Steering is positive to the right.
struct RayParameters {
  float rayInputSteering = 0;  ///< smoothed, as the driver uses it
  float rayInputBrake = 0;
  float safetyDistanceSteeringInputSmoothed = 0, safetyDistanceBrakeInputSmoothed = 0;
  float inputSteeringVehicleSmoothed = 0, inputSteeringObstacleSmoothed = 0;
  bool approachingBrake = false, approachingSteering = false;  ///< what it saw comes nearer
  float addOffRoadDistance = 0;                                ///< m by which the look at the road's edge moved inwards

  /// Of this step only.
  struct Seen {
    float inputBrakeVehicle = 0, inputBrakeObstacle = 0, inputSteeringVehicle = 0, inputSteeringObstacle = 0;
    float safetyDistanceSteeringInput = 0, safetyDistanceBrakeInput = 0;
    float vehicleDistance = 0;  ///< m; 0: it sees none
  } seen;
  Vec3 pivotPos, direction;
};

/// Two sensors, one on each side of the car, and how their driver answers to what they see.
struct QVAICore_VehicleRay {
  FIELDS(QVAICore_VehicleRay)
  FIELD(bool, on, true);
  FIELD(float, lengthOnVehicle, 0);   ///< m
  FIELD(float, lengthOnObstacle, 0);  ///< m
  FIELD(bool, lengthOnVehicleDependsOnSpeedActive, false);
  FIELD(float, lengthOnVehicleDependsOnSpeedFraction, 0);  ///< of the top speed, where it is as long as that
  FIELD(float, lengthOnVehicleDependsExp, 1.5f);
  FIELD(float, minLengthInLowSpeedVehicle, 0);  ///< m
  FIELD(bool, lengthOnObstacleDependsOnSpeedActive, false);
  FIELD(float, lengthOnObstacleDependsOnSpeedFraction, 0);
  FIELD(float, lengthOnObstacleDependsExp, 1.5f);
  FIELD(float, minLengthInLowSpeedObstacle, 0);
  FIELD(bool, lengthDepOnSteeringAngleActive, false);  ///< shorter in bends
  FIELD(float, lengthDepOnSteeringAngle, 0);

  FIELD(float, rayAngle, 0);       ///< degrees outwards
  FIELD(float, verticalAngle, 0);  ///< degrees down, at standstill
  FIELD(float, verticalAngleDependenceFromSpeed, 0);
  FIELD(bool, steeringDirectionDep, false);  ///< looks into bends
  FIELD(float, steeringDirectionDepValue, 0);
  FIELD(bool, dipendenceFromDirection, false);  ///< looks back when the car reverses

  FIELD(bool, affectsBrake, false);
  FIELD(float, brakeVariationOnVehicle, 0);
  FIELD(float, brakeVariationOnObstacle, 0);
  FIELD(bool, otherSpeedDependenceBrake, false);  ///< counts the more, the faster a car comes nearer
  FIELD(float, speedRangeBrake, 0);               ///< km/h, where it counts in full
  FIELD(float, speedDepParamBrakeExp, 1);
  FIELD(float, distExpBrake, 2);  ///< 0: the same at any distance
  FIELD(bool, activeOnlyOnPathVehicleBrake, false);
  FIELD(float, distanceFromWaypointVehicleBrake, 0);  ///< m from the path
  FIELD(bool, activeOnlyOnPathObstacleBrake, false);
  FIELD(float, distanceFromWaypointObstacleBrake, 0);

  FIELD(bool, affectsSteering, false);
  FIELD(float, steeringVariationOnVehicle, 0);   ///< of OffRoad: on kerbs
  FIELD(float, steeringVariationOnObstacle, 0);  ///< of OffRoad: beside the road
  FIELD(bool, otherSpeedDependenceSteering, false);
  FIELD(float, speedRangeSteering, 0);
  FIELD(float, speedDepParamSteeringExp, 1);
  FIELD(float, distExpSteering, 2);
  FIELD(bool, activeOnlyOnPathVehicleSteering, false);
  FIELD(float, distanceFromWaypointVehicleSteering, 0);
  FIELD(bool, activeOnlyOnPathObstacleSteering, false);
  FIELD(float, distanceFromWaypointObstacleSteering, 0);
  FIELD(bool, steeringDamperActive, false);
  FIELD(float, steeringDamperValue, 0);

  FIELD(float, addOffRoadDistanceIncrement, 0.25f);  ///< m × 10 a step
  FIELD(float, addOffRoadDistanceLimit, 6);          ///< m

  RayIndex rayIndex = RayIndex::FrontCenterObstacle;
  RayParameters sides[2];                                     ///< left, right
  Ref<Object> pivots[2];                                      ///< where they start
  uint32_t obstacle_Layers = 0;                               ///< a bit for each layer that they see
  float finalLengthOnVehicle = 0, finalLengthOnObstacle = 0;  ///< m, in this step

  /// Finds its place on the car, and what it may see.
  void Link(RayIndex index, const Object& car, const QVAICore_LayerManager& layers);
  /// The left and the right ray of this step, seen from `root`. They have no length when there is nothing to cast.
  void RunArrayRay(const QVAICore& core, const Pose& root, std::span<engine::Ray, 2> rays);
  /// Turns what they hit into steering and braking.
  void RunRay(QVAICore& core, const std::vector<QVAICore_WaypointNavigator>& path, std::span<const RayHit, 2> hits,
              const QVAICore_LayerManager& layers);
  void ResetRay();  ///< the car was put somewhere else

 private:
  /// What it does about a car or an obstacle with its brake, or with its steering.
  struct Answer {
    float gain;
    bool bySpeed;
    float speedRange, speedExp, distExp;
    bool onlyOnPath;
    float fromPath;
  };
  Answer Braking(bool onVehicle) const;
  Answer Steering(bool onVehicle) const;
  struct Sight;
  void See(QVAICore& core, const Sight& sight, RayParameters& side, float sign) const;
  void ApplyInputs(const QVAICore& core, RayParameters& side) const;
  void ApplyOffRoad(const QVAICore& core, RayParameters& side, float sign) const;
};

}  // namespace vehicle_sim
