#pragma once
#include "engine/math/Curve.hpp"
#include "vehicle_sim/controller/SuspensionSettings.hpp"

namespace vehicle_sim {

/// Vehicle settings for powertrain, steering, driving aids and aerodynamics. Fields marked "runtime" are written by the
/// simulation.
struct DriveSettings : SuspensionSettings {
  FIELDS_FROM(DriveSettings, SuspensionSettings)

  // ---- Body roll of the visual chassis ----
  FIELD(QVC_ChassisInertiaType, qvc_chassisInertiaType,
        QVC_ChassisInertiaType::ChassisInertiaJoint);  ///< separate rigid body on a spring joint, or rigidly attached
  FIELD(float, configurableJointAngularXLimit, 0.4f);  ///< degrees
  FIELD(float, configurableJointAngularYLimit, 0.25f);
  FIELD(float, configurableJointAngularZLimit, 0.5f);
  FIELD(float, configurableJointLinearLimit, 0.1f);     ///< m
  FIELD(float, configurableJointXDriveSpring, 100000);  ///< N/m
  FIELD(float, configurableJointXDriveDamper, 150);
  FIELD(float, configurableJointYDriveSpring, 500);
  FIELD(float, configurableJointYDriveDamper, 100);
  FIELD(float, configurableJointZDriveSpring, 100000);
  FIELD(float, configurableJointZDriveDamper, 150);

  // ---- Engine and gearbox ----
  FIELD(std::vector<QVC_Gear>, gearLimits);  ///< runtime: entry i is gear i + 1
  FIELD(bool, useEngineFrictionTorque);      ///< engine braking
  FIELD(float, engineFrictionTorqueAmount, 0.5f);
  FIELD(SpeedType, speedType, SpeedType::KPH);
  FIELD(float, maximumSpeed_kph, 200);   ///< top speed of the highest gear; the others are spaced from it
  FIELD(float, motorTorque, 4000);       ///< N m; 250 to 550 suits two driven wheels, up to 800 four
  FIELD(float, brakeTorque, 3600);       ///< N m for each braked wheel
  FIELD(float, handbrakeTorque, 10000);  ///< N m, added to that
  FIELD(float, maximumSpeed_mph, 124.27419f);
  FIELD(VehicleDriveType, vehicleDriveType, VehicleDriveType::FourWheelDrive);
  FIELD(float, minimumRPM, 800);  ///< idle
  FIELD(float, maximumRPM, 7500);
  FIELD(bool, useTurbo);
  FIELD(float, maxTurboTorqueAtRPM, 0.6f);  ///< rpm
  FIELD(float, turboMotorTorque, 100);      ///< N m
  FIELD(float, finalRatio, 3.23f);
  FIELD(float, maxEngineTorqueAtRPM, 5500);           ///< rpm
  FIELD(Curve, motorTorqueFunction, {});              ///< runtime: N m over rpm
  FIELD(Curve, turboMotorTorqueFunction, {});         ///< runtime: N m over rpm
  FIELD(float, clutchLiftsThrottleStart, 0.5f);       ///< 0 to 1; throttle limit when pulling away
  FIELD(float, clutchLiftsClutchStart, 0.5f);         ///< 0 to 1; initial clutch engagement
  FIELD(float, rpmRangeBoundary, 0.7f);               ///< shift point, 0.15 to 0.97 of a gear's top speed
  FIELD(bool, turnOffEngineAtLowRPM);                 ///< the engine can stall
  FIELD(float, turnOffEngineAtLowRPMThreshold, 300);  ///< tens of rpm × s below idle that stall it
  FIELD(int, numberOfGears, 5);                       ///< 1 to 8
  FIELD(float, engineRevsSmooth, 0.9f);               ///< rpm damping, 0 to 1
  FIELD(float, neutroExitThreshold);                  ///< rpm; the automatic leaves neutral above it
  FIELD(float, neutroEnterThreshold);       ///< rpm; it shifts down below it. With 0 a stopped car stays in gear
  FIELD(bool, upGearLimitReductionActive);  ///< wheelspin causes earlier upshifts
  FIELD(float, upGearLimitReductionValue, 0.5f);
  FIELD(float, upGearLimitSlipDependence, 0.5f);
  FIELD(float, forwardSlipDamper, 0.9f);
  FIELD(bool, inertiaFromLowRevs, true);
  FIELD(float, inertiaFromLowRevsFraction, 0.5f);
  FIELD(bool, gearLimitModifierActive, true);  ///< the shift speeds follow throttle and brake
  FIELD(float, gearLimitTrottleIncreaser, 0.5f);
  FIELD(float, gearLimitTrottleDecreaser, 0.5f);
  FIELD(float, gearLimitBrakeIncreaser, 0.5f);
  FIELD(float, gearShiftingDelay, 0.1f);  ///< s
  FIELD(bool, automaticGear, true);
  FIELD(VehicleSpeedType, vehicleSpeedType, VehicleSpeedType::driving_wheels);
  FIELD(float, wheelSpeedParam, 1);  ///< blend from body speed (0) to wheel speed (1)
  FIELD(float, wheelSpeedSmoothUp, 0.2f);
  FIELD(float, wheelSpeedSmoothDn, 0.9f);
  FIELD(bool, useWheelDirection);
  FIELD(bool, useEngineInertiaTorque, true);
  FIELD(float, engineInertiaTorqueMaximumPositive, 0.2f);
  FIELD(float, engineInertiaTorqueDamper, 0.05f);
  FIELD(bool, useEngineOverRevsTorque, true);
  FIELD(float, engineOverRevsTorqueAmount, 0.5f);
  FIELD(float, engineOverRevsTorqueExtraRPM, 700);  ///< rpm above maximumRPM before the engine brakes

  // ---- Boost and driving aids. Dampers: 0 acts at once, 1 never ----
  FIELD(bool, useNOS, true);
  FIELD(float, nosMotorTorque, 0.5f);  ///< N m
  FIELD(float, nosSmooth, 0.5f);       ///< damper of the boost torque
  FIELD(float, nosRecoverySpeed, 20);  ///< tanks in 5 s
  FIELD(float, nosAmount, 5);          ///< size of the tank
  FIELD(bool, steerBooster, true);
  FIELD(float, steerBoosterAmount, 0.5f);
  FIELD(float, steerBoosterSmooth, 0.5f);
  FIELD(float, steerBoosterCorrection);  ///< runtime
  FIELD(bool, tcsSwitch, true);
  FIELD(float, tcsAmount, 0.5f);  ///< maximum torque reduction by traction control, 0 to 1
  FIELD(float, tcsDamper, 0.9f);
  FIELD(bool, absSwitch, true);
  FIELD(float, absDamper, 0.9f);
  FIELD(float, absAmount, 0.3f);  ///< maximum brake reduction by ABS, 0 to 1
  FIELD(bool, useCounterSteering, true);
  FIELD(float, counterMaxSteeringAngleCorrectionMultiplier, 0.5f);
  FIELD(float, counterMinSteeringAngleCorrectionMultiplier, 0.5f);
  FIELD(bool, counterSteeringSpeedDep);
  FIELD(float, minimumCounterSteeringAtSpeed);  ///< km/h, like all speeds of the aids
  FIELD(float, maximumCounterSteeringAtSpeed, 60);
  FIELD(float, counterSteeringDamper, 0.5f);
  FIELD(float, counterSteeringAngleCorrectionFraction, 1.18f);
  FIELD(float, startCounterAngle, 40);  ///< slip angle in degrees
  FIELD(float, endCounterAngle, 60);

  // ---- Steering ----
  FIELD(float, minimumSteerAngle, 5);   ///< degrees at speed
  FIELD(float, maximumSteerAngle, 50);  ///< degrees at low speed
  FIELD(float, maximumSteerAngleAtSpeed, 5);
  FIELD(float, steeringAngleDepExp, 4.5f);  ///< exponent of the steering lock's fall-off with speed
  FIELD(float, minimumSteerAngleAtSpeed, 200);
  FIELD(bool, manualSteeringDamperActive, true);
  FIELD(bool, steerAngleReductionWithSpeedActive, true);
  FIELD(float, manualSteeringDamperValue, 0.88f);  ///< 0 follows the player at once, 1 never
  FIELD(float, manualSteeringReturnDamperValue, 0.88f);
  FIELD(float, steeringWheelSensitivity, 1);
  FIELD(bool, manualSteeringHelp, true);
  FIELD(float, linearSteeringHelper, 0.5f);   ///< 0 to 1; rotates the velocity along with the heading
  FIELD(float, angularSteeringHelper, 0.5f);  ///< 0 to 1; yaw assist towards the steered direction
  FIELD(bool, angularSteeringHelperSpeedDep, true);
  FIELD(float, minLinearSteeringHelper, 0.5f);
  FIELD(float, minAngularSteeringHelper, 0.5f);
  FIELD(float, maximumSteerHelperAtSpeed, 60);
  FIELD(float, minimumSteerHelperAtSpeed);

  // ---- Additional forces and collision response ----
  FIELD(bool, useVehicleFrictionForce);             ///< air drag
  FIELD(float, vehicleFrictionForceAmount, 0.05f);  ///< N s²/m²
  FIELD(bool, applyWheelWeightForce);               ///< the unsprung mass of airborne wheels acts on the body
  FIELD(bool, useUphillHelperForce);
  FIELD(bool, useMagneticForce);
  FIELD(bool, useAerodynamicForces);
  FIELD(std::vector<QVC_AerodynamicForce>, aerodynamicForces);
  FIELD(bool, fixColliderPenetration);
  FIELD(float, penetrationCorrection, 1);  ///< fraction of the penetration depth
  FIELD(bool, reduceAngularVelocityAfterImpact);
  FIELD(float, reduceAngularVelocityAfterImpactThreshold);
  FIELD(float, reduceAngularVelocityAfterImpactFraction, 0.25f);
  FIELD(Vec3, vMaxNegativeShift, 0.1f, 0.5f, 0.2f);  ///< m that a wheel may move in its arch
  FIELD(Vec3, vMaxPositiveShift, 0.1f, 0.15f, 0.2f);

  // ---- Tyres and weather ----
  FIELD(std::vector<QVC_TireType>, tireTypes);
  FIELD(bool, weatherSystem);
  FIELD(int, currentWeather);  ///< index into QVC_Resources::weatherElements
  FIELD(bool, tireSystem);     ///< tyres wear, heat up and lose pressure
  FIELD(bool, useTireConsumption, true);
  FIELD(bool, useTireTemperature, true);
  FIELD(bool, useTirePressure, true);
  FIELD(bool, useBouncinessAmplifier, true);
  FIELD(bool, useFrictionAmplifier, true);

  // ---- Fuel and heat ----
  FIELD(bool, useFuelConsumption, true);
  FIELD(float, fuelTankCapacity, 50);    ///< litres; the car weighs its mass with a half-full tank
  FIELD(float, currentFuelAmount, 25);   ///< runtime
  FIELD(float, fuelWarningUnder, 0.2f);  ///< of the tank
  FIELD(float, fuelConsumptionRate, 1);
  FIELD(bool, useEngineHeat, true);
  FIELD(bool, useCoolingFan, true);
  FIELD(bool, useCoolingWater, true);
  FIELD(bool, useCoolingWind, true);
  FIELD(float, minimumEngineTemperature, 10);   ///< °C; a colder engine is weaker
  FIELD(float, maximumEngineTemperature, 130);  ///< °C; 30 above it the engine stops
  FIELD(float, engineheatConvectionRate, 1);
  FIELD(float, heatFanCoolRate, 1);
  FIELD(float, coolingFanStartTemperature, 70);
  FIELD(float, heatWaterCoolRate, 1);
  FIELD(float, coolingWaterStartTemperature, 70);
  FIELD(float, heatWindCoolRate, 1);
  FIELD(float, coolingWindStartSpeed, 70);     ///< m/s
  FIELD(float, warningEngineTemperature, 90);  ///< °C; a hotter engine is weaker
  FIELD(float, engineTemperature);             ///< runtime

  // ---- Input overrides for testing ----
  FIELD(bool, throttlePressed);
  FIELD(bool, nosPressed);
  FIELD(bool, brakePressed);
  FIELD(bool, handbrakePressed);
  FIELD(bool, leftPressed);
  FIELD(bool, rightPressed);
};

}  // namespace vehicle_sim
