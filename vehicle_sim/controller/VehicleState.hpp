#pragma once
#include "engine/physics/Collider.hpp"
#include "vehicle_sim/controller/QVC_VehicleSettings.hpp"

/// The live state of a car, by topic. QVC_Main has all of it. Engine speeds are rpm, torques N m at the wheels.
namespace vehicle_sim {

struct EngineState {
  bool engineRunning = true;
  bool engineShuttingDown = false;  ///< winds down to a stop
  bool engineStarting = false;
  float engineRPM = 0;
  float engineRPMNormalized = 0;  ///< of maximumRPM
  float engineRPMTarget = 0;      ///< where the gear pulls the engine to
  float engineRPMNeutral = 0;     ///< as it would turn without the wheels
  float engineRPMSmoothed = 0;    ///< for needles
  float finalMinimumRPM = 0;
  float rpmOscillationAtLimit = 0;
  bool engineLowRevs = false;
  float lowRMPTime = 0;    ///< rpm × s below idle
  float rpmRangeRand = 1;  ///< 0.85 to 1, so that exhausts don't flame in step
  float motorTorque = 0;   ///< peak of the torque curve in use
  float evaluatedRevsMotorTorque = 0, evaluatedTorque = 0, finalMotorTorque = 0;
  float totalReduction = 0;  ///< the throttle, after fuel and heat
  float engineInertia = 0, engineInertiaMotorTorque = 0;
  float overRevs = 0;  ///< share of the revs that lies above the limiter
  float engineOverRevsTorque = 0;
  float engineFrictionTorque = 0;  ///< below 0 it brakes

  bool turboActive = false;
  float turboBoost = 0, turboMotorTorque = 0;
  float nosInput = 0;               ///< 0 to 1
  float currentNosConsumption = 0;  ///< of nosAmount
  bool restoreNOS = false, nosExhausted = false;
  float nosMotorTorque = 0, nosSoundPitch = 0.75f;
};

struct GearState {
  int currentGear = 0;      ///< -1 reverse, 0 neutral, 1 and up
  int nextGear = 0;         ///< while changing
  int absCurrentGear = -1;  ///< place in gearLimits; -1 in neutral
  bool increaseGear = false;
  bool changingGear = false;
  bool automaticGear = false;                                            ///< whether the box shifts by itself now
  float lastGearShiftUpTime = 0, lastGearShiftDnTime = 0;                ///< s of game time
  float gearMinimumChangeTimeDir = 0.25f, gearMinimumChangeTimeInv = 1;  ///< s
  float gearFactor = 0;                                                  ///< place in the gear's band of speed
  float currentTargetSpeed = 0, nextTargetSpeed = 0;                     ///< km/h where it begins and ends
  float gearLimitParameter = 0, gearLimitVariationBrake = 1, gearLimitVariationThrottle = 1;
  float clutchLiftsStatus = 0;  ///< 0 closed, 1 open
  float clutchSpeedRatio = 0, targetSpeed = 0;
};

struct SpeedState {
  int genericDirection = 1, rigidDirection = 1, wheelDirection = 1;  ///< 1 forwards, -1 backwards, 0 hardly
  float rigidSpeed_kph = 0, rigidSpeed_mph = 0, rigidSpeed_ms = 0;   ///< of the body
  float wheelSpeed_kph = 0, wheelSpeed_mph = 0, wheelSpeed_ms = 0;
  float wheelSpeedSmoothed_kph = 0, wheelSpeedSmoothed_mph = 0, wheelSpeedSmoothed_ms = 0;
  float genericSpeed_kph = 0, genericSpeed_mph = 0, genericSpeed_ms = 0;  ///< what counts as the car's speed
  float genericSpeed_kphSmoothed = 0, genericSpeed_mphSmoothed = 0;       ///< for needles
  float normalizedSpeed = 0;                                              ///< of the top speed
  float maximumSpeed_ms = 55.554f;
  float averageWheelRPM = 0;
  float totalForwardSlip = 0;  ///< m/s, smoothed, of the driven wheels
  int numWheelGrounded = 0;
};

struct ControlState {
  float targetThrottleInput = 0;  ///< what the driver asks for, 0 to 1
  float throttleInput = 0;        ///< what the engine gets
  float brakeInput = 0, handbrakeInput = 0;
  float steerInput = 0;                                                            ///< -1 to 1
  float steerInputMN = 0, throttleInputMN = 0, brakeInputMN = 0, handbrakeMN = 0;  ///< as captured in this frame
  float dampedSteerInputMN = 0;
  float steeringAngle = 0, currentMaximumSteeringAngle = 0;  ///< degrees
};

struct AidState {
  float motorTorqueTCSReductor = 1, brakeTorqueABSReductor = 1;
  float currentCounterSteeringAngleCorrection = 0;  ///< degrees
  float counterVelocityAngleSlip = 0, frowardVelocityAngle = 0, counterSteeringAngleCorrectionFraction = 0;
  float counterMaxSteeringAngleCorrectionMultiplier = 0;
  float linearSteeringHelper = 0, angularSteeringHelper = 0;
  float linearSteeringCorrection = 0, angularSteeringCorrection = 0;
  Vec3 prevForward;
};

struct BodyState {
  float vehicleRigidbodyMass = 0, prevVehicleRigidbodyMass = 0;  ///< kg, with a half-full tank
  Vec3 vehicleExtents;                                           ///< half sizes
  Vec3 vehicleStartPosition;
  Quat vehicleStartRotation;
  std::vector<Ref<Collider>> vehicleColliders;  ///< the solid ones
  std::vector<Ref<Object>> contactParticlesList;
  Vec3 vehicleFrictionForce;
  Vec3 chassisOriginalPos;
  Quat chassisOriginalRot;
  float resetPositionShift = 0.25f;  ///< m that a trailer rises at its next reset
  float spawnQuote = 0;              ///< m from the ground to the origin
  int numWheelMotorTorque = 0, numWheelBrakeTorque = 0, numWheelHandbrakeTorque = 0, numWheelSteer = 0;
};

struct FuelState {
  float startLowFuel = 2;  ///< litres; with less the engine sputters
  float fuelConsumption = 0, fuelConsumptionTime = 0;
  bool fuelConsumptionStopTorque = true, lowFuelWarning = false;
  float motorTorqueLowFuelReductor = 1;
  bool coolingFanActived = true, coolingWaterActived = true;
  float lowTempReductionTorque = 0, highTempReductionTorque = 0;
};

}  // namespace vehicle_sim
