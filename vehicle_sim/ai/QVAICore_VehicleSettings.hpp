#pragma once
#include "vehicle_sim/ai/QVAICore_VehicleRay.hpp"
#include "vehicle_sim/ai/RandomBehavior.hpp"
#include "vehicle_sim/ai/SpeedPreset.hpp"

namespace vehicle_sim {

/// The tuning of an AI driver, stored in the car's template. Race control overwrites skill, presets, randomisation and
/// autopilot flags at spawn. Dampers and "smooth" values are exponential smoothing factors: 0 follows at once, 1 never.
struct QVAICore_VehicleSettings : RandomBehavior {
  FIELDS_FROM(QVAICore_VehicleSettings, RandomBehavior)
  FIELD(std::string, name, "new preset");

  // ---- autopilot and driving assist ----
  FIELD(bool, activeAIControl, true);
  FIELD(bool, maximumPilotSteeringAI, false);  ///< the AI steers; player input is ignored
  FIELD(float, steeringDrivingLevelHelp, 0.25f);
  FIELD(bool, maximumPilotThrottleAI, false);
  FIELD(float, throttleBrakeDrivingLevelHelp, 0.25f);
  FIELD(float, steeringSensitvity, 0.5f);
  FIELD(bool, showHelpArrows, true);
  FIELD(bool, autoResetVehicle, true);
  FIELD(float, resetTime, 1.5f);  ///< s stuck before an automatic reset
  FIELD(bool, restartEngineAutomatically, true);

  // ---- speed ----
  FIELD(float, opponentAILevel, 0.85f);  ///< skill: multiplies the target speed
  FIELD(float, playerAILevel, 1);        ///< the same for the player's car
  FIELD(float, circuitSpeed, 1);
  FIELD(PerPathIndices, speedPresetIndexPathArray, {});  ///< per path; 0 is the automatic preset
  FIELD(SpeedPresets, automaticSpeed);
  FIELD(SpeedPresets, manualSpeed);         ///< for all presets but the first
  FIELD(float, cornerGripFraction, 1);      ///< fraction of the tyres' grip used for cornering at full skill
  FIELD(float, brakingGripFraction, 0.7f);  ///< fraction of the car's braking that is used at full skill
  FIELD(float, firstIndexDistance, 0.8f);   ///< look-ahead for the target speed at top speed, in waypoints
  FIELD(bool, reduceSpeedWhenRoadNarrowActive, true);
  FIELD(float, reduceSpeedWhenRoad_is_NarrowWidth, 10);  ///< m
  FIELD(bool, useAccelerateBeforeClimb, false);
  FIELD(float, accelerateBeforeClimbAmount, 0);
  FIELD(bool, useDecelerateBeforeDescent, false);
  FIELD(float, decelerateBeforeDescentAmount, 0);
  FIELD(bool, isSpeedLimit, false);
  FIELD(float, maximumSpeedLimit_kph, 100);  ///< above 1/15 of this, sensors ignore hits off the path
  FIELD(bool, limitSpeedWhenRaceIsOver, false);
  FIELD(float, raceEndedMaximumSpeed_kph, 100);
  FIELD(float, changeTargetSpeedSmooth, 0.98f);

  // ---- pedals ----
  FIELD(float, brakeSensitvity, 0.5f);
  FIELD(bool, brakeSmoothActive, false);
  FIELD(float, brakeSmooth, 0.5f);
  FIELD(float, throttleNavigatorSensibility, 1);  ///< throttle per km/h below the target
  FIELD(float, throttleNavigatorDelay, 0.8f);     ///< dead zone, km/h
  FIELD(float, brakeNavigatorSensibility, 1);     ///< square root of the brake input per 20 km/h above the target
  FIELD(float, brakeNavigatorDelay, 0.8f);        ///< dead zone, km/h
  FIELD(float, navigatorParameterDamper, 0.5f);
  FIELD(float, rayCastParameterDamper, 0.5f);
  FIELD(bool, reduceThrottleWhenSlip, true);
  FIELD(float, reduceThrottleWhenSlipAmount, 0.5f);
  FIELD(float, reduceThrottleWhenSlipDamper, 0.9f);
  FIELD(bool, reduceThrottleWhenWheelie, true);  ///< see AI_TwoWheels_TractionControl
  FIELD(float, reduceThrottleWhenWheelieAmount, 0.5f);
  FIELD(float, reduceThrottleWhenWheelieDamper, 0.5f);

  // ---- look-ahead point ----
  FIELD(PerPathIndices, navigatorPresetIndexArray, {});
  FIELD(float, passRadiusWaypointStartDistance, 2);  ///< look-ahead at standstill, m
  FIELD(int, passRadiusWaypointMinimum, 2);          ///< m
  FIELD(int, passRadiusWaypointMaximum, 100);        ///< m
  FIELD(float, passRadiusWaypointDotAmp, 7);  ///< extra look-ahead on straights in units of 10 m, in full from 75 km/h
  FIELD(float, passRadiusWaypointSpeedExtraFreeRoad, 3);      ///< extra look-ahead in m: (this × km/h)²
  FIELD(float, passRadiusWaypointSpeedExtraWithVehicles, 3);  ///< the same in traffic
  FIELD(bool, changeBehaviorWhenRoadIsFree, false);           ///< enables the "FreeRoad" values
  FIELD(float, minVehicleDistance, 10);                       ///< m within which another car counts as traffic
  FIELD(float, wpPositionSmoothFreeRoad, 0.8f);
  FIELD(float, wpPositionSmoothWithVehicles, 0.8f);
  FIELD(int, goStraightForWp, 5);  ///< waypoints after the start over which steering ramps in
  FIELD(bool, changeWpPositionSmoothWhenInstanceChanges, true);
  FIELD(float, changeInstanceDuration, 2);  ///< s
  FIELD(float, wpPositionSmoothWhenInstanceChange, 0.995f);

  // ---- steering gain and smoothing ----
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

  // ---- obstacle avoidance ----
  FIELD(std::vector<QVAICore_VehicleRay>, vehicleRay);  ///< indexed by RayIndex
  FIELD(float, activeRaycastAfterWP, 5);  ///< waypoints after the start before the two long rays switch on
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
  FIELD(bool, rayReductionByDistanceActive, true);  ///< avoidance weakens as the look-ahead grows
  FIELD(float, wpDistanceDependenceAmount, 0.25f);
  FIELD(bool, steeringToBrakeActive, true);  ///< slows down when squeezed from both sides
  FIELD(float, steeringToBrakeAmount, 0.5f);
  FIELD(bool, brakeToSteeringVariationActive, true);  ///< braking for an obstacle also steers around it
  FIELD(float, raycastBrakeToSteeringAmount, 0.3f);
  FIELD(float, raycastBrakeToSteeringThreshold, 0.001f);
  FIELD(float, raycastBrakeToSteeringIncreaseSmooth, 0.9f);
  FIELD(float, raycastBrakeToSteeringDecreaseSmooth, 0.9f);
  FIELD(float, raycastBrakeToSteeringObstacleIncrement, 1.2f);
  FIELD(float, raycastBrakeToSteeringVehicleIncrement, 1.2f);
  FIELD(bool, otherVehicleSteeringAmpActive, true);  ///< gives way to a car that is itself avoiding something
  FIELD(float, otherVehicleSteeringAmpAmount, 0.2f);

  // ---- safety distances ----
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

  // ---- race start ----
  FIELD(float, waitTime, 6);  ///< s of revving before the start
  FIELD(int, lapNumber, 6);
  FIELD(float, smoothReleaseGas, 0.85f);
  FIELD(float, targetMaxGas, 1);
  FIELD(float, targetMinGas, 0.25f);
  FIELD(float, minRndGasTime, 0.3f);  ///< s
  FIELD(float, maxRndGasTime, 0.8f);

  // ---- pit stops ----
  FIELD(bool, activePitstopSystem, true);
  FIELD(bool, isSpeedLimitInGarages, false);
  FIELD(float, maximumSpeedLimitInGarages_kph, 60);
  FIELD(float, slowDownDistance, 40);                     ///< m before the pit box
  FIELD(float, distanceForSpeedReduction, 150);           ///< m before the entrance
  FIELD(float, distanceForChangeWayopointInstance, 100);  ///< m before the entrance
  FIELD(float, speedBeforeStopPoint_kph, 40);
  FIELD(float, skipAfterTime, 6);        ///< s after which a missed pit entry is abandoned
  FIELD(float, fuelFillingSpeed, 0.2f);  ///< litres per step
  FIELD(bool, skipPitstopIfAdjacentBusy, true);
  FIELD(float, aiPitstopMinTime, 5);  ///< s
  FIELD(float, aiPitstopMaxTime, 8);

  // ---- sensor placement; see SensorRig ----
  FIELD(float, rayHeight, 0.5f);           ///< m
  FIELD(float, yShift, 1);                 ///< 0.5 puts the sensors on the ground, 1 at the body's height
  FIELD(float, originYTranslation, 0.5f);  ///< m above the body's underside where the search for its outline begins

  // ---- stored with a preset, but without effect ----
  FIELD(bool, reduceRaycastInputSteerObstacleIfRoadWidthLessThanActive, true);
  FIELD(bool, reduceRaycastInputSteerVehicleIfRoadWidthLessThanActive, true);
  FIELD(bool, raycastBrakeToSteeringIncrementActive, false);
  FIELD(bool, safetyDistanceBrakeToSteeringIncrementActive, false);
};

}  // namespace vehicle_sim
