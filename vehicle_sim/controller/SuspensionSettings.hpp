#pragma once
#include "vehicle_sim/controller/StoredOnlySettings.hpp"
#include "vehicle_sim/wheel/QVC_TireType.hpp"
#include "vehicle_sim/wheel/QVS_WheelFrictionCurve.hpp"

namespace vehicle_sim {

/// Vehicle settings for rigid bodies, suspension and wheels.
struct SuspensionSettings : StoredOnlySettings {
  FIELDS_FROM(SuspensionSettings, StoredOnlySettings)

  // ---- General ----
  FIELD(int, minNumWheels, 4);  ///< 2, 3 or 4: how many wheels this kind of vehicle has at least
  FIELD(Vec3, vehicleCOMPosition);
  FIELD(Vec3, chassisCOMPosition);
  FIELD(bool, isTrailer);
  FIELD(bool, connectTrailer);            ///< starts with its trailer
  FIELD(float, trailerBreakForce, 8e6f);  ///< N
  FIELD(std::vector<QVC_WheelSettings>,
        qvcWheelSettings);              ///< roles and tyre of each wheel, in the order of the wheels
  FIELD(float, vehicleRigidbody_mass);  ///< kg
  FIELD(float, vehicleRigidbody_drag);
  FIELD(float, vehicleRigidbody_angularDrag);
  FIELD(float, driverConnectedRigidbody_mass);
  FIELD(float, driverConnectedRigidbody_drag);
  FIELD(float, driverConnectedRigidbody_angularDrag);
  FIELD(float, chassisRigidbody_mass, 1);  ///< kg; the visual chassis, when it has a joint
  FIELD(float, chassisRigidbody_drag);
  FIELD(float, chassisRigidbody_angularDrag, 0.05f);

  // ---- For two wheels only ----
  FIELD(float, twoWheelsAngularVelParamIncreaseDamper, 0.94f);
  FIELD(float, twoWheelsAngularVelParamDecreaseDamper, 0.97f);
  FIELD(float, twoWheelsTorqueAngularMultiplier, 0.7f);
  FIELD(float, twoWheelsTorqueMaximumPitch, 0.4f);
  FIELD(float, twoWheelInertiaTensorMaxGain, 0.04f);
  FIELD(float, twoWheelInertiaTensorMinGain, 0.04f);
  FIELD(float, twoWheelInertiaTensorMaxGainAtSpeed, 20);

  // ---- Raycast wheels ----
  FIELD(bool, useRimCollider);               ///< a convex collider around each wheel, for walls and kerbs
  FIELD(float, colliderRadiusFactor, 0.8f);  ///< of the tyre's radius
  FIELD(float, colliderWidthFactor, 1);      ///< of the tyre's width
  FIELD(bool, useAnteriorTopWheelCollider);
  FIELD(bool, usePosteriorTopWheelCollider);
  FIELD(bool, useExternalBouncinessForces);       ///< random impulses on rough ground
  FIELD(float, bouncinessForcesFrequency, 0.8f);  ///< 0 to 1
  FIELD(float, bouncinessForcesAmount, 0.15f);
  FIELD(bool, calculateEndOfStrokeForward, true);
  FIELD(bool, calculateEndOfStrokeVertical, true);
  FIELD(bool, applyForceToOther);  ///< reaction forces act on dynamic ground
  FIELD(bool, applyWheelForces, true);
  FIELD(bool, applyShiftFromSlip, true);  ///< drive and brakes move the wheel a little in its arch
  FIELD(float, shiftFromSlipAmount, 0.6f);
  FIELD(float, shiftFromSlipDamper, 0.6f);  ///< 0 follows at once, 1 never
  FIELD(float, slipForceDamp, 0.5f);        ///< low-pass on the tyre forces; 0 none, 1 frozen
  FIELD(float, qvsFrictionDepFromCompressionDamper, 0.5f);
  FIELD(bool, qvsFrictionDepFromCompressionActive, true);     ///< load-sensitive grip
  FIELD(float, qvsFrictionDepFromCompressionFraction, 0.5f);  ///< 0 to 1
  FIELD(bool, limitDamper, true);                             ///< clamps the damper force to the spring force
  FIELD(bool, bottomActiveCollisionAnterior, true);
  FIELD(bool, topActiveCollisionAnterior, true);
  FIELD(bool, frontActiveCollisionAnterior);
  FIELD(bool, rearActiveCollisionAnterior);
  FIELD(bool, bottomActiveCollisionPosterior, true);
  FIELD(bool, topActiveCollisionPosterior, true);
  FIELD(bool, frontActiveCollisionPosterior);
  FIELD(bool, rearActiveCollisionPosterior);
  FIELD(bool, extendVerticalAngleWhenHorizontalOff);
  FIELD(bool, reduceHorizontalAngle);
  FIELD(float, centerRadiusMult, 1);  ///< of the tyre radius; how far behind the hub rays may begin
  FIELD(bool, translateRayFomWheelCenter);
  FIELD(bool, bottomSlipForceActive, true);
  FIELD(bool, topSlipForceActive, true);
  FIELD(bool, frontSlipForceActive, true);
  FIELD(bool, rearSlipForceActive, true);
  FIELD(bool, bottomFrictionForceActive, true);
  FIELD(bool, topFrictionForceActive, true);
  FIELD(bool, frontFrictionForceActive, true);
  FIELD(bool, rearFrictionForceActive, true);
  FIELD(int, arraySize, 50);  ///< samples of a friction curve
  FIELD(bool, precalculateSlipValues);
  FIELD(int, precalculatedSlipArraySize, 10000);
  FIELD(float, maxSlipVal, 100);
  FIELD(int, m_lateralResolution, 2);  ///< rays across the tread
  FIELD(int, m_longitudinalResolution,
        10);  ///< rays around the tyre; made odd, and at least 11 if other sectors are active
  FIELD(float, endOfStrokeForwardSpring, 10000);  ///< bump stop stiffness
  FIELD(float, endOfStrokeForwardDamper, 0.98f);
  FIELD(float, endOfStrokeVerticalSpring, 10000);
  FIELD(float, endOfStrokeVerticalDamper, 0.98f);
  FIELD(float, endOfStrokeDistance);  ///< m beyond the travel

  // ---- Suspension and wheel size. "QVS" is the raycast suspension, "Builtin" the engine's ----
  FIELD(float, front_Camber_AngleVariation);  ///< degrees for each cm of travel
  FIELD(float, rear_Camber_AngleVariation);
  FIELD(float, front_Suspension_Mass);  ///< kg, of a wheel
  FIELD(float,
        front_Suspension_AngularInertia);  ///< kg m²; 1 to 3 drives well, less slips at every touch of the throttle
  FIELD(float, front_Suspension_Width);    ///< m; without a width a wheel has no rays
  FIELD(float, front_Suspension_ChamberVolume);  ///< m³ of air in a tyre
  FIELD(float, rear_Suspension_Mass);
  FIELD(float, rear_Suspension_AngularInertia);
  FIELD(float, rear_Suspension_Width);
  FIELD(float, rear_Suspension_ChamberVolume);
  FIELD(float, naturalFrequency, 10);  ///< radians/s; ride frequency for derived springs
  FIELD(float, dampingRatio, 0.8f);    ///< 1 is critically damped
  FIELD(float, forceShift, 0.03f);     ///< m
  FIELD(float, gyroInput);             ///< runtime: device tilt
  FIELD(SuspensionType, suspensionType, SuspensionType::QVSFrictionsQVSSuspensions);
  FIELD(Q3DW_GenericWheelFrictionCurve, qvsFrontForwardWheelFrictionCurve);
  FIELD(Q3DW_GenericWheelFrictionCurve, qvsFrontSidewaysWheelFrictionCurve);
  FIELD(Q3DW_GenericWheelFrictionCurve, qvsRearForwardWheelFrictionCurve);
  FIELD(Q3DW_GenericWheelFrictionCurve, qvsRearSidewaysWheelFrictionCurve);
  FIELD(bool, setSuspensionDistance);  ///< the travel follows from load and spring
  FIELD(bool,
        setForceAppPointDistanceSpringDamper);  ///< spring and damper follow from naturalFrequency and dampingRatio
  FIELD(Vec3, front_QVSSuspension_Center);
  FIELD(Vec3, rear_QVSSuspension_Center);
  FIELD(float, front_QVSSuspension_WheelDampingRate);       ///< softens the spring during rebound
  FIELD(float, front_QVSSuspension_ForceAppPointDistance);  ///< m above the contact; higher rolls less
  FIELD(float, front_QVSBuiltinSuspension_ForceAppPointDistance);
  FIELD(float, front_QVSSuspension_Distance);         ///< m of droop
  FIELD(float, front_QVSSuspension_Spring_y);         ///< N/m, vertical
  FIELD(float, front_QVSSuspension_Spring_Damper_y);  ///< N s/m; about a tenth of the spring
  FIELD(float, front_QVSSuspension_Spring_z);         ///< N/m, longitudinal
  FIELD(float, front_QVSSuspension_Spring_Damper_z);
  FIELD(float, front_QVSSuspension_Spring_TargetPosition);  ///< 0 to 1 of the travel, where the spring is relaxed
  FIELD(float, rear_QVSSuspension_WheelDampingRate);
  FIELD(float, rear_QVSSuspension_ForceAppPointDistance);
  FIELD(float, rear_QVSBuiltinSuspension_ForceAppPointDistance);
  FIELD(float, rear_QVSSuspension_Distance);
  FIELD(float, rear_QVSSuspension_Spring_y);
  FIELD(float, rear_QVSSuspension_Spring_Damper_y);
  FIELD(float, rear_QVSSuspension_Spring_z);
  FIELD(float, rear_QVSSuspension_Spring_Damper_z);
  FIELD(float, rear_QVSSuspension_Spring_TargetPosition);
  FIELD(Vec3, front_BuiltinSuspension_Center);
  FIELD(Vec3, rear_BuiltinSuspension_Center);
  FIELD(float, front_BuiltinSuspension_WheelDampingRate);
  FIELD(float, front_BuiltinSuspension_Distance);
  FIELD(float, front_BuiltinSuspension_Spring);
  FIELD(float, front_BuiltinSuspension_Spring_Damper);
  FIELD(float, front_BuiltinSuspension_Spring_TargetPosition);
  FIELD(float, rear_BuiltinSuspension_WheelDampingRate);
  FIELD(float, rear_BuiltinSuspension_Distance);
  FIELD(float, rear_BuiltinSuspension_Spring);
  FIELD(float, rear_BuiltinSuspension_Spring_Damper);
  FIELD(float, rear_BuiltinSuspension_Spring_TargetPosition);
  FIELD(float, front_Camber_StartAngle);  ///< degrees
  FIELD(float, rear_Camber_StartAngle);
  FIELD(float, anteriorTopColliderAxisAngle);
  FIELD(float, posteriorTopColliderAxisAngle);
  FIELD(float, front_xAxisAngle);  ///< degrees; fork rake
  FIELD(float, rear_xAxisAngle);
  FIELD(float, wheelRadiusScaleFront, 1);  ///< chosen by the player, as are the next three
  FIELD(float, wheelRadiusScaleRear, 1);
  FIELD(float, wheelWidthScaleFront, 1);
  FIELD(float, wheelWidthScaleRear, 1);
  FIELD(float, front_wheelFriction);  ///< N m of rolling resistance
  FIELD(float, rear_wheelFriction);
  FIELD(float, front_Suspension_Radius);        ///< m, in the middle of the tread
  FIELD(float, front_Suspension_BorderRadius);  ///< m, at its edge
  FIELD(float, rear_Suspension_Radius);
  FIELD(float, rear_Suspension_BorderRadius);
  FIELD(bool, useSuspensionGravitySimulation);  ///< without a joint the chassis still leans
  FIELD(float, suspensionInclinationAmplification, 0.2f);
};

}  // namespace vehicle_sim
