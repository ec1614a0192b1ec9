/*
 * Declares the base of the settings structs: SuspensionSettings derives from it, so an object of
 * that type carries these members too. It is plain data, and a FIELD line gives a type, a name
 * and, where one is wanted, the initial values. Because the members are inherited, a setting that
 * moves to a derived group has to leave this struct in the same change. Otherwise the derived
 * member would hide this one, and one object would hold two values under the same name.
 */
#pragma once
#include "vehicle_sim/controller/SettingsKinds.hpp"

namespace vehicle_sim {

/// Vehicle settings that nothing reads: changing them has no effect on a car. They are kept so that a stored record
/// keeps all of its values. A setting that gets a use moves to the group where it belongs.
struct StoredOnlySettings {
  // Takes just the struct's own name because it has no base. A struct further down the chain uses
  // FIELDS_FROM and names its base as well.
  FIELDS(StoredOnlySettings)

  // ---- Rigid bodies, suspension and wheels ----
  FIELD(std::string, name, "new preset");
  // Forms a set with the next two: a gain of 0.25, one of 0.5 and the speed, 5, that belongs to
  // the larger one. The twoWheelInertiaTensor settings in SuspensionSettings have the same shape
  // and are easily mistaken for these.
  FIELD(float, twoWheelsAngularMultiplierMinGain, 0.25f);
  FIELD(float, twoWheelsAngularMultiplierMaxGain, 0.5f);
  FIELD(float, twoWheelsAngularMultiplierMaxGainAtSpeed, 5);
  FIELD(float, twoWheelTorqueSpeedThreshold, 20);
  // Neither this nor the next two change how many rays a wheel casts. Those counts are
  // m_lateralResolution and m_longitudinalResolution in SuspensionSettings, which start at 2 and
  // 10.
  FIELD(int, numVerticalLayers, 20);
  FIELD(int, numHorizontalLayers, 20);
  FIELD(int, rays_Resolution, 3000);
  // This and the next two start with the same values, 0.5, true and 0.5, as their
  // qvsFrictionDepFromCompression counterparts in SuspensionSettings. Load-sensitive grip is tuned
  // there; only the prefix tells the two sets apart.
  FIELD(float, builtinFrictionDepFromCompressionDamper, 0.5f);
  FIELD(bool, builtinFrictionDepFromCompressionActive, true);
  FIELD(float, builtinFrictionDepFromCompressionFraction, 0.5f);
  // Differs by three letters from front_QVSBuiltinSuspension_ForceAppPointDistance in
  // SuspensionSettings. The other front_BuiltinSuspension settings, such as distance and spring,
  // are also declared there.
  FIELD(float, front_BuiltinSuspension_ForceAppPointDistance);
  FIELD(float, rear_BuiltinSuspension_ForceAppPointDistance);

  // ---- Powertrain, steering and driving aids ----
  FIELD(float, rooll_smooth_Inertia, 35);
  // The roll member of this set is spelled "rooll", so a search for "roll_smooth" misses it.
  FIELD(float, pitch_smooth_Inertia, 35);
  FIELD(float, vertical_smooth_Inertia, 35);
  FIELD(float, roll_Inertia, 0.38f);
  FIELD(float, pitch_Inertia, 0.75f);
  FIELD(float, vertical_Inertia, 0.001f);
  // The three attenuations start equal at 0.1, whereas the inertias above differ per axis: 0.38,
  // 0.75 and 0.001. The spelling "Attenutation" is part of the identifiers.
  FIELD(float, roll_Attenutation, 0.1f);
  FIELD(float, pitch_Attenutation, 0.1f);
  FIELD(float, vertical_Attenutation, 0.1f);
  FIELD(float, uphillHelperForceValue, 100);
  FIELD(float, uphillHelperForceGain, 0.5f);
  FIELD(float, uphillHelperForceThreshold);
  FIELD(float, magneticForceValue, 100);
  // Two parallel sets start here, one for trigger colliders and one for layers. Each has its own
  // switch, mask, gain and suspension flag, while the force value above and the two multipliers
  // below are declared once.
  FIELD(bool, useTriggerColliderMagneticZone);
  // Inverting 0u sets all 32 bits, so as a layer mask this selects every layer; 0 would select
  // none.
  FIELD(uint32_t, magneticForceTriggerColliderLayers, ~0u);
  FIELD(float, magneticTriggerColliderGain, 0.5f);
  FIELD(bool, magneticForceTriggerColliderChangeSuspParm);
  FIELD(bool, useLayerMagneticZone);
  FIELD(uint32_t, magneticForceLayerLayers, ~0u);
  FIELD(float, magneticLayerGain, 0.5f);
  FIELD(bool, magneticForceLayerChangeSuspParm);
  // As a multiplier it is neutral at 1, not at 0; the initial 2 stands for a doubling.
  FIELD(float, magneticForceSuspensionSpringMultiplier, 2);
  FIELD(float, magneticForceSuspensionDistanceMultiplier, 2);
  FIELD(bool, useAntiRoll);
  FIELD(float, antiRollHorizontalFront);
  FIELD(float, antiRollHorizontalRear);
  FIELD(float, antiRollVertical);
  FIELD(bool, visualPositionLimiter);

  // ---- Effects, sounds and lights ----
  FIELD(std::vector<Value>, firstPersonCameraElements);
  // The elements are generic Values, unlike the typed QVC_WheelSettings list in
  // SuspensionSettings, so this declaration doesn't tell what an element contains.
  FIELD(std::vector<Value>, externalFixedCameraElements);
  FIELD(float, interior_LowPassQ, 1);
  FIELD(float, exterior_LowPassQ, 1);
  FIELD(bool, internalDigitalDisplayInsideSteering);
  FIELD(bool, internalNeedleDisplayInsideSteering);
  FIELD(bool, useLedDisplay);
  FIELD(bool, useSpeedDisplay);
  FIELD(bool, useRPMDisplay);
  FIELD(bool, useHeatDisplay);
  FIELD(bool, useFuelDisplay);
  FIELD(Vec3, internalDigitalDisplayPosition);
  FIELD(Vec3, internalDigitalDisplayRotation);
  // The three numbers fill x, y and z of one Vec3. A scale has to start at 1 on each axis, since 0
  // would flatten the display to nothing.
  FIELD(Vec3, internalDigitalDisplayScale, 1, 1, 1);
  FIELD(Vec3, internalNeedleDisplayPosition);
  FIELD(Vec3, internalNeedleDisplayRotation);
  FIELD(Vec3, internalNeedleDisplayScale, 1, 1, 1);
  FIELD(bool, hideDisplayIfNotPlayer, true);
  FIELD(bool, hideMirrorsIfNotPlayer, true);
  FIELD(float, crankShaftCullingDistance, 100);
  // Every logi_use switch from here on starts true, usually followed by its strength. Turning one
  // off changes nothing in the car, as with the rest of this struct.
  FIELD(bool, logi_useSidewaysSlipEffect, true);
  FIELD(float, logi_sidewaysSlipEffectGain, 0.5f);
  FIELD(float, logi_sidewaysSlipEffectDamper, 0.5f);
  FIELD(bool, logi_useVehicleVibration, true);
  FIELD(float, logi_vehicleVibrationGain, 0.5f);
  FIELD(bool, logi_useEngineVibration, true);
  FIELD(float, logi_engineVibrationGain, 0.5f);
  FIELD(bool, logi_useDirtyRoadEffect, true);
  FIELD(float, logi_dirtyRoadEffectGain, 0.5f);
  FIELD(bool, logi_useBumpyRoadEffect, true);
  FIELD(float, logi_bumpyRoadEffectGain, 0.5f);
  FIELD(float, logi_bumpyRoadEffectThreshold, 0.5f);
  // Has a switch but no strength of its own, unlike its neighbours.
  FIELD(bool, logi_useAirborne, true);
  FIELD(bool, logi_useDamperforce, true);
  FIELD(float, logi_damperforceGain, 0.5f);
  // The switch has a small r in "road" and its gain a capital one. Identifiers are case-sensitive,
  // so a name built from one doesn't match the other.
  FIELD(bool, logi_useSlipperyroadEffect, true);
  FIELD(float, logi_slipperyRoadEffectGain, 0.5f);
  FIELD(bool, logi_useSoftStopForce, true);
  // Starts at 0.5 despite "Percentage" in the name, which puts it on the same footing as the gains
  // around it.
  FIELD(float, logi_softStopForcePercentage, 0.5f);
  FIELD(bool, logi_useSpringforce, true);
  FIELD(float, logi_springforceCoefficentPercentage, 0.5f);
  FIELD(float, logi_springforceSaturationPercentage, 0.5f);
  FIELD(bool, logi_useSurfaceEffect, true);
  FIELD(float, logi_surfaceEffectMagnitudePercentage);
  FIELD(float, logi_surfaceEffectPeriod, 10);
  FIELD(bool, logi_useVehicleCollisionShake, true);
  // One switch covers two gains, this one for the front and the next for lateral shake.
  FIELD(float, logi_vehicleCollisionFrontShakeGain, 0.5f);
  FIELD(float, logi_vehicleCollisionLateralShakeGain, 0.5f);
  FIELD(bool, logi_useTireImpactShake, true);
  FIELD(float, logi_tireImpactShakeGain, 0.5f);
  FIELD(float, logi_tireImpactShakeThreshold, 2);
  FIELD(bool, logi_useSteeringLeds, true);
  FIELD(bool, logi_disableCounterSteering, true);
  FIELD(float, logi_maximumSteerAngle, 60);

  // ---- The driver ----
  FIELD(bool, driverAdded);
  FIELD(bool, addQVCInputPedals, true);
  FIELD(bool, useGearChangeLeftFoot);
  FIELD(float, gearChangeLeftFootGain, 0.5f);
  FIELD(float, gearChangeLeftFootDamper, 0.5f);
  FIELD(Vec3, gearChangeLeftFootOffsetPosition);
  FIELD(Vec3, gearChangeLeftFootOffsetAngle);
  FIELD(bool, usePostBrakeRightFoot);
  FIELD(float, postBrakeRightFootGain, 0.5f);
  FIELD(float, postBrakeRightFootDamper, 0.5f);
  FIELD(Vec3, postBrakeRightFootOffsetPosition);
  FIELD(Vec3, postBrakeRightFootOffsetAngle);
  // The left hand at the clutch and the right hand at the brake have a damper and offsets but no
  // switch or gain, unlike the throttle hand and the feet.
  FIELD(float, clutchLeftHandDamper, 0.5f);
  FIELD(Vec3, clutchLeftHandOffsetPosition);
  FIELD(Vec3, clutchLeftHandOffsetAngle);
  FIELD(float, antBrakeRightHandDamper, 0.5f);
  FIELD(Vec3, antBrakeRightHandOffsetPosition);
  FIELD(Vec3, antBrakeRightHandOffsetAngle);
  FIELD(bool, useThrottleRightHand);
  FIELD(float, throttleRightHandGain, 0.5f);
  FIELD(float, throttleRightHandDamper, 0.5f);
  FIELD(Vec3, throttleRightHandOffsetPosition);
  // The angle is kept as separate Y and Z numbers, where the other limbs have a Vec3, so there is
  // no X part to set.
  FIELD(float, throttleRightHandOffsetAngleY);
  FIELD(float, throttleRightHandOffsetAngleZ);
  FIELD(Vec3, avatarPosition);
  FIELD(Vec3, avatarRotation);
  FIELD(Vec3, handShiftPosition);
  FIELD(Vec3, handShiftRotation);
  FIELD(Vec3, leftFootIdlePosition);
  FIELD(Vec3, leftFootIdleRotation);
  FIELD(Vec3, rightFootIdlePosition);
  FIELD(Vec3, rightFootIdleRotation);
  // Knees and elbows have a position but no rotation, while hands and feet have both.
  FIELD(Vec3, leftKneePosition);
  FIELD(Vec3, rightKneePosition);
  FIELD(Vec3, leftElbowPosition);
  FIELD(Vec3, rightElbowPosition);
  FIELD(Vec3, clutchPosition);
  // Spelled without the t, unlike clutchPosition above.
  FIELD(Vec3, cluchRotation);
  FIELD(Vec3, leftFootRestPosition);
  FIELD(Vec3, leftFootRestRotation);
  FIELD(Vec3, rightFootRestPosition);
  FIELD(Vec3, rightFootRestRotation);
  FIELD(Vec3, brakePosition);
  FIELD(Vec3, brakeRotation);
  FIELD(Vec3, throttlePosition);
  FIELD(Vec3, throttleRotation);
  FIELD(Vec3, lookAtPosition);
  FIELD(bool, twoWheelsAvatarShiftWithSteering_Active);
  FIELD(float, twoWheelsAvatarShiftWithSteering_Gain);
  FIELD(bool, twoWheelsAvatarShiftWithSteering_HeadVerticalShiftActive);
  FIELD(float, twoWheelsAvatarShiftWithSteering_Threshold);
  FIELD(float, twoWheelsAvatarShiftWithSteering_Clamp);
  // Separate dampers for growing and shrinking shift; the lowering group below has a single damper
  // instead, plus an exponent.
  FIELD(float, twoWheelsAvatarShiftWithSteering_IncreaseDamper);
  FIELD(float, twoWheelsAvatarShiftWithSteering_DecreaseDamper);
  FIELD(Vec3, twoWheelsAvatarShiftWithSteering_KneeRotation);
  FIELD(Vec3, twoWheelsAvatarShiftWithSteering_ElbowRotation);
  FIELD(bool, twoWheelsAvatarLowerAtHighSpeed_Active);
  FIELD(float, twoWheelsAvatarLowerAtHighSpeed_Gain);
  FIELD(float, twoWheelsAvatarLowerAtHighSpeed_Exp);
  FIELD(float, twoWheelsAvatarLowerAtHighSpeed_Threshold);
  FIELD(float, twoWheelsAvatarLowerAtHighSpeed_Clamp);
  FIELD(float, twoWheelsAvatarLowerAtHighSpeed_Damper);
  FIELD(Vec3, twoWheelsAvatarLowerAtHighSpeed_KneeRotation);
  FIELD(Vec3, twoWheelsAvatarLowerAtHighSpeed_ElbowRotation);
  FIELD(bool, restFootsWhenStoppedActive);
  FIELD(float, restFootsWhenStoppedLeanExponent);
  FIELD(int, selectedDriverJoint);
};

}  // namespace vehicle_sim
