#pragma once
#include "engine/physics/Collider.hpp"
#include "vehicle_sim/controller/QVC_VehicleSettings.hpp"

/// The runtime state of a car, grouped by topic; QVC_Main inherits all of it. Engine speeds in rpm, torques in N m.
namespace vehicle_sim {

struct EngineState {
  bool engineRunning = true;
  bool engineShuttingDown = false;  ///< winds down to a stop
  bool engineStarting = false;
  float engineRPM = 0;
  float engineRPMNormalized = 0;  ///< of maximumRPM
  float engineRPMTarget = 0;      ///< implied by speed and gear
  float engineRPMNeutral = 0;     ///< free-revving
  float engineRPMSmoothed = 0;    ///< for needles
  float finalMinimumRPM = 0;
  float rpmOscillationAtLimit = 0;
  bool engineLowRevs = false;
  float lowRMPTime = 0;    ///< tens of rpm × s below idle
  float rpmRangeRand = 1;  ///< 0.85 to 1, so that exhausts don't flame in step
  float motorTorque = 0;   ///< peak of the torque curve in use
  float evaluatedRevsMotorTorque = 0;
  float evaluatedTorque = 0;
  float finalMotorTorque = 0;
  float totalReduction = 0;  ///< the throttle, after fuel and heat
  float engineInertia = 0;
  float engineInertiaMotorTorque = 0;
  float overRevs = 0;  ///< fraction of the rpm above the limiter
  float engineOverRevsTorque = 0;
  float engineFrictionTorque = 0;  ///< below 0 it brakes

  bool turboActive = false;
  float turboBoost = 0;
  float turboMotorTorque = 0;
  float nosInput = 0;               ///< 0 to 1
  float currentNosConsumption = 0;  ///< of nosAmount
  bool restoreNOS = false;
  bool nosExhausted = false;
  float nosMotorTorque = 0;
  float nosSoundPitch = 0.75f;
};

struct GearState {
  int currentGear = 0;      ///< -1 reverse, 0 neutral, 1 and up
  int nextGear = 0;         ///< while changing
  int absCurrentGear = -1;  ///< index into gearLimits; -1 in neutral
  bool increaseGear = false;
  bool changingGear = false;
  bool automaticGear = false;              ///< currently shifting automatically
  float lastGearShiftUpTime = 0;           ///< s of game time
  float lastGearShiftDnTime = 0;           ///< s of game time
  float gearMinimumChangeTimeDir = 0.25f;  ///< s
  float gearMinimumChangeTimeInv = 1;      ///< s
  float gearFactor = 0;                    ///< position within the gear's speed range
  float currentTargetSpeed = 0;            ///< km/h, the lower bound of that range
  float nextTargetSpeed = 0;               ///< km/h, its upper bound
  float gearLimitParameter = 0;
  float gearLimitVariationBrake = 1;
  float gearLimitVariationThrottle = 1;
  float clutchLiftsStatus = 0;  ///< 0 engaged, 1 disengaged
  float clutchSpeedRatio = 0;
  float targetSpeed = 0;
};

struct SpeedState {
  int genericDirection = 1;  ///< 1 forwards, -1 backwards, 0 at rest; of the speed that vehicleSpeedType selects
  int rigidDirection = 1;    ///< the same for the body
  int wheelDirection = 1;    ///< the same for the wheels
  float rigidSpeed_kph = 0;  ///< of the body
  float rigidSpeed_mph = 0;
  float rigidSpeed_ms = 0;
  float wheelSpeed_kph = 0;
  float wheelSpeed_mph = 0;
  float wheelSpeed_ms = 0;
  float wheelSpeedSmoothed_kph = 0;
  float wheelSpeedSmoothed_mph = 0;
  float wheelSpeedSmoothed_ms = 0;
  float genericSpeed_kph = 0;  ///< as selected by vehicleSpeedType
  float genericSpeed_mph = 0;
  float genericSpeed_ms = 0;
  float genericSpeed_kphSmoothed = 0;  ///< for needles
  float genericSpeed_mphSmoothed = 0;
  float normalizedSpeed = 0;  ///< of the top speed
  float maximumSpeed_ms = 55.554f;
  float averageWheelRPM = 0;
  float totalForwardSlip = 0;  ///< m/s, smoothed, of the driven wheels
  int numWheelGrounded = 0;
};

struct ControlState {
  float targetThrottleInput = 0;  ///< what the driver asks for, 0 to 1
  float throttleInput = 0;        ///< what the engine gets
  float brakeInput = 0;
  float handbrakeInput = 0;
  float steerInput = 0;    ///< -1 to 1
  float steerInputMN = 0;  ///< as captured from the devices in this frame, like the next three
  float throttleInputMN = 0;
  float brakeInputMN = 0;
  float handbrakeMN = 0;
  float dampedSteerInputMN = 0;
  float steeringAngle = 0;                ///< degrees
  float currentMaximumSteeringAngle = 0;  ///< degrees
};

struct AidState {
  float motorTorqueTCSReductor = 1;
  float brakeTorqueABSReductor = 1;
  float currentCounterSteeringAngleCorrection = 0;  ///< degrees
  float counterVelocityAngleSlip = 0;
  float frowardVelocityAngle = 0;
  float counterSteeringAngleCorrectionFraction = 0;
  float counterMaxSteeringAngleCorrectionMultiplier = 0;
  float linearSteeringHelper = 0;
  float angularSteeringHelper = 0;
  float linearSteeringCorrection = 0;
  float angularSteeringCorrection = 0;
  Vec3 prevForward;
};

struct BodyState {
  float vehicleRigidbodyMass = 0;      ///< kg, with a half-full tank
  float prevVehicleRigidbodyMass = 0;  ///< kg, as of the last step
  Vec3 vehicleExtents;                 ///< half sizes
  Vec3 vehicleStartPosition;
  Quat vehicleStartRotation;
  std::vector<Ref<Collider>> vehicleColliders;  ///< without triggers
  std::vector<Ref<Object>> contactParticlesList;
  Vec3 vehicleFrictionForce;
  Vec3 chassisOriginalPos;
  Quat chassisOriginalRot;
  float resetPositionShift = 0.25f;  ///< m that a trailer rises at its next reset
  float spawnQuote = 0;              ///< m from the ground to the origin
  int numWheelMotorTorque = 0;
  int numWheelBrakeTorque = 0;
  int numWheelHandbrakeTorque = 0;
  int numWheelSteer = 0;
};

struct FuelState {
  float startLowFuel = 2;  ///< litres; with less the engine sputters
  float fuelConsumption = 0;
  float fuelConsumptionTime = 0;
  bool fuelConsumptionStopTorque = true;
  bool lowFuelWarning = false;
  float motorTorqueLowFuelReductor = 1;
  bool coolingFanActived = true;
  bool coolingWaterActived = true;
  float lowTempReductionTorque = 0;
  float highTempReductionTorque = 0;
};

}  // namespace vehicle_sim
