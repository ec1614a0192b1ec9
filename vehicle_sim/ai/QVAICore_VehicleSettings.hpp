#pragma once
#include "vehicle_sim/ai/QVAICore_VehicleRay.hpp"
#include "vehicle_sim/ai/RandomBehavior.hpp"
#include "vehicle_sim/ai/SpeedPreset.hpp"

namespace vehicle_sim {

/// All that makes one driver different from another, stored with the car's template. A race writes skill, presets,
/// randomness and who drives over it when the car is spawned. Dampers: 0 follows at once, 1 never.
struct QVAICore_VehicleSettings : RandomBehavior {
  FIELDS_FROM(QVAICore_VehicleSettings, RandomBehavior)
  FIELD(std::string, name, "new preset");

  // ---- who drives ----
  FIELD(bool, activeAIControl, true);
  FIELD(bool, maximumPilotSteeringAI, false);  ///< steers alone, whatever the player does
  FIELD(float, steeringDrivingLevelHelp, 0.25f);
  FIELD(bool, maximumPilotThrottleAI, false);
  FIELD(float, throttleBrakeDrivingLevelHelp, 0.25f);
  FIELD(float, steeringSensitvity, 0.5f);
  FIELD(bool, showHelpArrows, true);
  FIELD(bool, autoResetVehicle, true);
  FIELD(float, resetTime, 1.5f);  ///< s stuck before the car is put back on its path
  FIELD(bool, restartEngineAutomatically, true);

  // ---- speed ----
  FIELD(float, opponentAILevel, 0.85f);  ///< times the target speed
  FIELD(float, playerAILevel, 1);        ///< the same in the player's car
  FIELD(float, opponentSpread, 0);       ///< share by which opponents differ at most, and half as much their own laps
  FIELD(float, circuitSpeed, 1);
  FIELD(PathNumbers, speedPresetIndexPathArray, {});  ///< 0: the automatic one
  FIELD(SpeedPresets, automaticSpeed);
  FIELD(SpeedPresets, manualSpeed);        ///< for all presets but the first
  FIELD(float, bendGrip, 1);               ///< share of the tyres' grip that is used in bends at full skill
  FIELD(float, bendBraking, 0.7f);         ///< share of it that is used to slow down for them
  FIELD(float, firstIndexDistance, 0.8f);  ///< points ahead where the target speed is read, at top speed
  FIELD(bool, reduceSpeedWhenRoadNarrowActive, true);
  FIELD(float, reduceSpeedWhenRoad_is_NarrowWidth, 10);  ///< m
  FIELD(bool, useAccelerateBeforeClimb, false);
  FIELD(float, accelerateBeforeClimbAmount, 0);
  FIELD(bool, useDecelerateBeforeDescent, false);
  FIELD(float, decelerateBeforeDescentAmount, 0);
  FIELD(bool, isSpeedLimit, false);
  FIELD(float, maximumSpeedLimit_kph, 100);  ///< above a fifteenth of it, sensors ignore what is off the path
  FIELD(bool, limitSpeedWhenRaceIsOver, false);
  FIELD(float, raceEndedMaximumSpeed_kph, 100);
  FIELD(float, changeTargetSpeedSmooth, 0.98f);

  // ---- pedals ----
  FIELD(float, brakeSensitvity, 0.5f);
  FIELD(bool, brakeSmoothActive, false);
  FIELD(float, brakeSmooth, 0.5f);
  FIELD(float, throttleNavigatorSensibility, 1);  ///< throttle for each km/h that is missing
  FIELD(float, throttleNavigatorDelay, 0.8f);     ///< km/h that may be missing
  FIELD(float, brakeNavigatorSensibility, 1);     ///< square root of the brake for each 20 km/h too much
  FIELD(float, brakeNavigatorDelay, 0.8f);        ///< km/h
  FIELD(float, navigatorParameterDamper, 0.5f);
  FIELD(float, rayCastParameterDamper, 0.5f);
  FIELD(bool, reduceThrottleWhenSlip, true);
  FIELD(float, reduceThrottleWhenSlipAmount, 0.5f);
  FIELD(float, reduceThrottleWhenSlipDamper, 0.9f);

  // ---- where to steer ----
  FIELD(PathNumbers, navigatorPresetIndexArray, {});
  FIELD(float, passRadiusWaypointStartDistance, 2);           ///< m ahead, at standstill
  FIELD(int, passRadiusWaypointMinimum, 2);                   ///< m
  FIELD(int, passRadiusWaypointMaximum, 100);                 ///< m
  FIELD(float, passRadiusWaypointDotAmp, 7);                  ///< 10 m more on straights, from 75 km/h
  FIELD(float, passRadiusWaypointSpeedExtraFreeRoad, 3);      ///< times the speed in km/h, squared: m more
  FIELD(float, passRadiusWaypointSpeedExtraWithVehicles, 3);  ///< the same with cars near
  FIELD(bool, changeBehaviorWhenRoadIsFree, false);           ///< the values for a free road count
  FIELD(float, minVehicleDistance, 10);                       ///< m within which a car counts as near
  FIELD(float, wpPositionSmoothFreeRoad, 0.8f);
  FIELD(float, wpPositionSmoothWithVehicles, 0.8f);
  FIELD(int, goStraightForWp, 5);  ///< points after the start over which the steering begins
  FIELD(bool, changeWpPositionSmoothWhenInstanceChanges, true);
  FIELD(float, changeInstanceDuration, 2);  ///< s
  FIELD(float, wpPositionSmoothWhenInstanceChange, 0.995f);

  // ---- how to steer ----
  FIELD(float, navigatorInputSteerAmountFreeRoad, 0.5f);
  FIELD(float, navigatorInputSteerAmountWithVehicles, 0.5f);
  FIELD(bool, navigatorInputSteeringDampDepFromSpeed, true);
  FIELD(float, minNavigatorSteeringDamp, 0.9f);
  FIELD(float, maxNavigatorSteeringDamp, 0.9f);
  FIELD(float, minNavigatorSteeringAtSpeed, 0);  ///< km/h
  FIELD(float, maxNavigatorSteeringAtSpeed, 0);
  FIELD(bool, globalInputSteeringDampDepFromSpeed, true);
  FIELD(float, minGlobalSteeringDamp, 0.9f);
  FIELD(float, maxGlobalSteeringDamp, 0.9f);
  FIELD(float, minGlobalSteeringAtSpeed, 0);  ///< km/h
  FIELD(float, maxGlobalSteeringAtSpeed, 0);

  // ---- what the sensors do to steering and pedals ----
  FIELD(std::vector<QVAICore_VehicleRay>, vehicleRay);  ///< by RayIndex
  FIELD(float, activeRaycastAfterWP, 5);                ///< the two long rays wait for so many points after the start
  FIELD(float, raycastInputSteerObstacleAmount, 0.19f);
  FIELD(float, reduceRaycastInputSteerObstacleIfRoadWidthLessThanValue, 15);  ///< m
  FIELD(float, raycastInputSteerVehicleAmount, 0.11f);
  FIELD(float, reduceRaycastInputSteerVehicleIfRoadWidthLessThanValue, 15);
  FIELD(float, raycastInputThrottleBrakeGlobalSensitivity, 1);
  FIELD(bool, raycastSteeringObstacleDamperActive, true);
  FIELD(float, raycastSteeringObstacleApproachingDamperValue, 0.9f);
  FIELD(float, raycastSteeringObstacleMovingAwayDamperValue, 0.8f);
  FIELD(bool, raycastSteeringVehicleDamperActive, true);
  FIELD(float, raycastSteeringVehicleApproachingDamperValue, 0.9f);
  FIELD(float, raycastSteeringVehicleMovingAwayDamperValue, 0.9f);
  FIELD(bool, rayReductionByDistanceActive, true);  ///< they steer less, the farther ahead the driver looks
  FIELD(float, wpDistanceDependenceAmount, 0.25f);
  FIELD(bool, steeringToBrakeActive, true);  ///< pushed from both sides, it slows down
  FIELD(float, steeringToBrakeAmount, 0.5f);
  FIELD(bool, brakeToSteeringVariationActive, true);  ///< what makes it brake makes it steer past, too
  FIELD(float, raycastBrakeToSteeringAmount, 0.3f);
  FIELD(float, raycastBrakeToSteeringThreshold, 0.001f);
  FIELD(float, raycastBrakeToSteeringIncreaseSmooth, 0.9f);
  FIELD(float, raycastBrakeToSteeringDecreaseSmooth, 0.9f);
  FIELD(float, raycastBrakeToSteeringObstacleIncrement, 1.2f);
  FIELD(float, raycastBrakeToSteeringVehicleIncrement, 1.2f);
  FIELD(bool, otherVehicleSteeringAmpActive, true);  ///< makes room for a car that must itself make room
  FIELD(float, otherVehicleSteeringAmpAmount, 0.2f);

  // ---- distances to keep ----
  FIELD(bool, safetyDistanceFrontActive, false);
  FIELD(float, safetyDistanceFrontMin, 0.5f);  ///< m, at standstill
  FIELD(float, safetyDistanceFrontMax, 5);     ///< m, at top speed
  FIELD(float, safetyDistanceFrontCorrection, 20);
  FIELD(float, safetyDistanceFrontExp, 2);
  FIELD(bool, safetyDistanceLateralActive, false);
  FIELD(float, safetyDistanceVehicleLateral, 3.5f);  ///< m
  FIELD(float, safetyDistanceVehicleLateralCorrection, 0.09f);
  FIELD(float, safetyDistanceObstacleLateral, 5);
  FIELD(float, safetyDistanceObstacleLateralCorrection, 0.75f);
  FIELD(float, safetyDistanceLateralExp, 2);
  FIELD(bool, safetyDistanceSteeringInputDamperActive, false);
  FIELD(float, safetyDistanceSteeringInputApproachingDamperValue, 0);
  FIELD(float, safetyDistanceSteeringInputMoveAwayDamperValue, 0);
  FIELD(bool, safetyDistanceBrakeInputDamperActive, false);
  FIELD(float, safetyDistanceBrakeInputApproachingDamperValue, 0);
  FIELD(float, safetyDistanceBrakeInputMoveAwayDamperValue, 0);
  FIELD(bool, safetyDistanceBrakeToSteeringActive, false);
  FIELD(float, safetyDistanceBrakeToSteering, 0.25f);
  FIELD(float, safetyDistanceBrakeToSteeringThreshold, 0.05f);
  FIELD(float, safetyDistanceBrakeToSteeringIncreaseSmooth, 0.9f);
  FIELD(float, safetyDistanceBrakeToSteeringDecreaseSmooth, 0.98f);
  FIELD(float, safetyDistanceBrakeToSteeringObstacleIncrement, 1.2f);
  FIELD(float, safetyDistanceBrakeToSteeringVehicleIncrement, 1.2f);

  // ---- the start ----
  FIELD(float, waitTime, 6);  ///< s in which the engine is revved
  FIELD(int, lapNumber, 6);
  FIELD(float, smoothReleaseGas, 0.85f);
  FIELD(float, targetMaxGas, 1);
  FIELD(float, targetMinGas, 0.25f);
  FIELD(float, minRndGasTime, 0.3f);  ///< s
  FIELD(float, maxRndGasTime, 0.8f);

  // ---- the pit lane ----
  FIELD(bool, activePitstopSystem, true);
  FIELD(bool, isSpeedLimitInGarages, false);
  FIELD(float, maximumSpeedLimitInGarages_kph, 60);
  FIELD(float, slowDownDistance, 40);                     ///< m before its box
  FIELD(float, distanceForSpeedReduction, 150);           ///< m before the entrance
  FIELD(float, distanceForChangeWayopointInstance, 100);  ///< m before the entrance
  FIELD(float, speedBeforeStopPoint_kph, 40);
  FIELD(float, skipAfterTime, 6);        ///< s after which a missed entrance is given up
  FIELD(float, fuelFillingSpeed, 0.2f);  ///< litres a step
  FIELD(bool, skipPitstopIfAdjacentBusy, true);
  FIELD(float, aiPitstopMinTime, 5);  ///< s
  FIELD(float, aiPitstopMaxTime, 8);
};

}  // namespace vehicle_sim
