#pragma once
#include <span>

#include "engine/physics/Ray.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

class QVAICore_LayerManager;
struct QVAICore;
struct QVAICore_WaypointNavigator;

/// The ten left/right pairs of ray sensors. Their origins are child objects of the same name, ending in "L" and "R".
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
constexpr size_t kRayPairCount = 10;
constexpr auto NamesOf(RayIndex) {
  return std::to_array<const char*>({"FrontCenterObstacle", "FrontCenterVehicle", "FrontOblique", "FrontParallelShort",
                                     "FrontParallelLong", "SideFrontFwd", "SideFront", "SideCenter", "SideRear",
                                     "OffRoad"});
}

/// The state of one sensor of a pair. Steering is positive to the right.
struct RayParameters {
  float rayInputSteering = 0;  ///< smoothed output
  float rayInputBrake = 0;
  float safetyDistanceSteeringInputSmoothed = 0;
  float safetyDistanceBrakeInputSmoothed = 0;
  float inputSteeringVehicleSmoothed = 0;
  float inputSteeringObstacleSmoothed = 0;
  bool approachingBrake = false;     ///< the object that the braking rays detect is closing in
  bool approachingSteering = false;  ///< the same for the steering rays
  float addOffRoadDistance = 0;      ///< m by which the off-road probe has moved towards the car's centre

  /// Raw readings of the current step.
  struct Reading {
    float inputBrakeVehicle = 0;
    float inputBrakeObstacle = 0;
    float inputSteeringVehicle = 0;
    float inputSteeringObstacle = 0;
    float safetyDistanceSteeringInput = 0;
    float safetyDistanceBrakeInput = 0;
    float vehicleDistance = 0;  ///< m; 0 when no car was hit
  } reading;
  Vec3 pivotPos;
  Vec3 direction;
};

/// A left/right pair of ray sensors, with the settings that turn their hits into avoidance steering and braking.
struct QVAICore_VehicleRay {
  FIELDS(QVAICore_VehicleRay)
  FIELD(bool, on, true);
  FIELD(float, lengthOnVehicle, 0);   ///< m
  FIELD(float, lengthOnObstacle, 0);  ///< m
  FIELD(bool, lengthOnVehicleDependsOnSpeedActive, false);
  FIELD(float, lengthOnVehicleDependsOnSpeedFraction,
        0);  ///< fraction of the top speed at which the ray has its full length
  FIELD(float, lengthOnVehicleDependsExp, 1.5f);
  FIELD(float, minLengthInLowSpeedVehicle, 0);  ///< m
  FIELD(bool, lengthOnObstacleDependsOnSpeedActive, false);
  FIELD(float, lengthOnObstacleDependsOnSpeedFraction, 0);
  FIELD(float, lengthOnObstacleDependsExp, 1.5f);
  FIELD(float, minLengthInLowSpeedObstacle, 0);
  FIELD(bool, lengthDepOnSteeringAngleActive, false);  ///< shortens the ray while steering
  FIELD(float, lengthDepOnSteeringAngle, 0);

  FIELD(float, rayAngle, 0);       ///< degrees outwards
  FIELD(float, verticalAngle, 0);  ///< degrees down, at standstill
  FIELD(float, verticalAngleDependenceFromSpeed, 0);
  FIELD(bool, steeringDirectionDep, false);  ///< turns the ray with the steering
  FIELD(float, steeringDirectionDepValue, 0);
  FIELD(bool, dipendenceFromDirection, false);  ///< points backwards while the car reverses

  FIELD(bool, affectsBrake, false);
  FIELD(float, brakeVariationOnVehicle, 0);
  FIELD(float, brakeVariationOnObstacle, 0);
  FIELD(bool, otherSpeedDependenceBrake, false);  ///< weights a hit by the closing speed
  FIELD(float, speedRangeBrake, 0);               ///< closing speed for full weight, km/h
  FIELD(float, speedDepParamBrakeExp, 1);
  FIELD(float, distExpBrake, 2);  ///< distance falloff exponent; 0 for no falloff
  FIELD(bool, activeOnlyOnPathVehicleBrake, false);
  FIELD(float, distanceFromWaypointVehicleBrake, 0);  ///< m from the path
  FIELD(bool, activeOnlyOnPathObstacleBrake, false);
  FIELD(float, distanceFromWaypointObstacleBrake, 0);

  FIELD(bool, affectsSteering, false);
  FIELD(float, steeringVariationOnVehicle, 0);   ///< for OffRoad: the gain on kerbs
  FIELD(float, steeringVariationOnObstacle, 0);  ///< for OffRoad: the gain beside the road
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

  FIELD(float, addOffRoadDistanceIncrement, 0.25f);  ///< decimetres per step
  FIELD(float, addOffRoadDistanceLimit, 6);          ///< m

  RayIndex rayIndex = RayIndex::FrontCenterObstacle;
  RayParameters sides[2];           ///< left, right
  Ref<Object> pivots[2];            ///< ray origins
  uint32_t obstacle_Layers = 0;     ///< layer mask of the raycast
  float finalLengthOnVehicle = 0;   ///< m, in the current step
  float finalLengthOnObstacle = 0;  ///< m, in the current step

  /// Finds the ray origins on the car and sets the layer mask.
  void Link(RayIndex index, const Object& car, const QVAICore_LayerManager& layers);
  /// Builds this step's left and right ray relative to `root`. A disabled pair yields rays of length 0.
  void RunArrayRay(const QVAICore& core, const Pose& root, std::span<engine::Ray, 2> rays);
  /// Turns the hits into steering and braking.
  void RunRay(QVAICore& core, const std::vector<QVAICore_WaypointNavigator>& path, std::span<const RayHit, 2> hits,
              const QVAICore_LayerManager& layers);
  void ResetRay();  ///< after a teleport

 private:
  /// The braking or steering settings for one kind of hit (car or obstacle).
  struct Response {
    float gain;
    bool bySpeed;
    float speedRange;
    float speedExp;
    float distExp;
    bool onlyOnPath;
    float maxPathDistance;
  };
  Response BrakingResponse(bool onVehicle) const;
  Response SteeringResponse(bool onVehicle) const;
  struct Detection;
  void ProcessDetection(QVAICore& core, const Detection& detection, RayParameters& side, float sign) const;
  void ApplyInputs(const QVAICore& core, RayParameters& side) const;
  void ApplyOffRoad(const QVAICore& core, RayParameters& side, float sign) const;
};

}  // namespace vehicle_sim
