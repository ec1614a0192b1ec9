/*
 * Holds the adjustable values for how a vehicle looks, sounds and shakes, as plain data on top of
 * DriveSettings. A FIELD line gives a type, a name and often a default, and the struct has no
 * logic of its own. QVC_Main reads the values through qvcVS while it runs, for example for
 * steering wheel, bones, crankshaft, camera shake and engine start. Some values work only together
 * with others, so a switch that is on may still show nothing.
 */
#pragma once
#include "vehicle_sim/common/QVC_EngineSound.hpp"
#include "vehicle_sim/common/QVC_GroundMaterial.hpp"
#include "vehicle_sim/controller/DriveSettings.hpp"
#include "vehicle_sim/controller/QVC_ExhaustEmitter.hpp"

namespace vehicle_sim {

/// Vehicle settings for audio, visual effects, instruments and force feedback. None affects the handling.
struct EffectSettings : DriveSettings {
  FIELDS_FROM(EffectSettings, DriveSettings)

  // ---- Needles ----
  FIELD(bool, showSpeedUnit, true);
  // With 0.33 the needle turns 198 degrees at 6000 rpm, as 600 steps of 10 rpm times 0.33.
  FIELD(float, RPM_Needle_Factor, 0.33f);  ///< degrees per 10 rpm
  FIELD(float, RPM_Needle_StartAngle);
  // With 0.5 the needle turns 100 degrees at 200 km/h.
  FIELD(float, Speed_Needle_Factor, 0.5f);  ///< degrees per km/h
  FIELD(float, Speed_Needle_StartAngle);
  FIELD(float, Fuel_Needle_Factor, 0.33f);
  FIELD(float, Fuel_Needle_StartAngle);
  FIELD(float, Heat_Needle_Factor, 0.33f);
  FIELD(float, Heat_Needle_StartAngle);

  // ---- Steering wheel ----
  FIELD(bool, useHandleBar);
  // Scales the visible turn of the steering wheel only; the road wheels don't depend on it in
  // UpdateSteering.
  FIELD(float, steeringWheelAngleMultiplier, 1);
  // Added to the angle before the wheel is turned, so it shifts the position for driving straight
  // ahead.
  FIELD(float, steeringWheelAngleOffset);
  // Needs more than two wheels on the ground and useInternalBouncinessForces, because the
  // amplitude is multiplied by the camera shake.
  FIELD(bool, useSteeringShake, true);
  // Multiplied by the normalized speed as well, so a standing car has no shake at any setting.
  FIELD(float, wheelShakeAmount, 5);
  FIELD(float, smoothWheelShake, 0.5f);
  // The axis is relative to the steering wheel's start rotation.
  FIELD(SteeringWheelAxis, steeringWheelAxis, SteeringWheelAxis::Axis_Z);

  // ---- Dust, smoke and bumps ----
  FIELD(float, particleForwardAmount, 0.5f);
  FIELD(float, particleSidewayAmount, 0.5f);
  FIELD(float, skidParticleCullingDistance, 200);
  FIELD(float, particleSmooth, 0.5f);
  FIELD(float, bumpMinimumVolume, 0.2f);
  FIELD(float, bumpMaximumVolume, 1);
  FIELD(float, bumpForceDeltaThreshold, 2000);  ///< N from one frame to the next
  FIELD(float, bumpMaximumForceDelta, 18000);

  // ---- Exhaust and cameras ----
  FIELD(bool, useExhaust, true);
  FIELD(std::vector<QVC_ExhaustEmitter>, exhaustEmitters);

  // ---- Sounds ----
  FIELD(float, audioCullingDistance);  ///< m; no sound starts beyond it, so 0 mutes the car
  FIELD(float, minRolloffDistance, 5);
  FIELD(float, maxRolloffDistance, 500);  ///< m; playing sounds stop beyond it
  FIELD(float, dopplerLevel, 1);
  FIELD(bool, useDoppler, true);
  FIELD(EngineSoundType, engineSoundType, EngineSoundType::QVC);
  FIELD(bool, useRPMLimitForLES, true);
  FIELD(float, masterVolumeForLES, 0.75f);
  // As an amplitude, -4 dB is a factor of about 0.63.
  FIELD(float, interior_Attenuation, -4);         ///< dB
  // Lower than the exterior frequency, so more of the treble is cut and the sound is duller.
  FIELD(float, interior_LowPassFrequency, 4000);  ///< Hz
  FIELD(float, exterior_Attenuation);
  FIELD(float, exterior_LowPassFrequency, 10000);
  FIELD(bool, engineSoundOn, true);
  FIELD(int, selectedEngineSoundPreset);
  // Also sets how long a start takes: StartEngine derives the wait from the length of the starter
  // clip, less 1.25 s.
  FIELD(QVC_EngineSound, qvc_engineSound);
  FIELD(std::string, audioClipGearShiftingIntUp);
  FIELD(std::string, audioClipGearShiftingExtUp);
  FIELD(std::string, audioClipGearShiftingIntDown);
  FIELD(std::string, audioClipGearShiftingExtDown);
  FIELD(std::string, audioClip_brakes);
  FIELD(std::string, audioClip_windExt);
  FIELD(std::string, audioClip_windInt);
  FIELD(std::string, audioClip_turbo);
  FIELD(std::string, audioClip_NOS);
  FIELD(std::string, audioClip_turnIndicators);
  FIELD(ClipSlots<4>, audioClip_backFireSound);
  FIELD(ClipSlots<6>, audioClip_vehicleCollisions);
  FIELD(ClipSlots<3>, audioClip_tireImpact);
  FIELD(bool, wheelMoveSoundOn, true);
  FIELD(bool, wheelSkidSoundOn, true);
  FIELD(bool, gearShiftingSoundOn, true);
  FIELD(bool, brakesSoundOn, true);
  FIELD(bool, windSoundOn, true);
  FIELD(bool, turboSoundOn, true);
  FIELD(bool, nosSoundOn, true);
  FIELD(bool, turnIndicatorsSoundOn, true);
  FIELD(bool, backFireSoundOn, true);
  FIELD(bool, vehicleScratchSoundOn, true);
  FIELD(bool, vehicleCollisionsSoundOn, true);
  FIELD(bool, tireImpactSoundOn, true);
  FIELD(float, wheelMoveSoundVolume, 0.5f);
  FIELD(float, wheelSkidSoundVolume, 0.5f);
  FIELD(float, gearShiftingSoundVolume, 0.5f);
  FIELD(float, brakesSoundVolume, 0.5f);
  FIELD(float, windSoundVolume, 0.5f);
  FIELD(float, turboSoundVolume, 0.5f);
  FIELD(float, nosSoundVolume, 0.5f);
  FIELD(float, turnIndicatorsSoundVolume, 0.5f);
  FIELD(float, backFireSoundVolume, 0.5f);
  FIELD(float, vehicleCollisionsSoundVolume, 0.5f);
  FIELD(float, vehicleScratchSoundVolume, 0.5f);
  FIELD(float, wheelMoveSoundPitch, 1);
  FIELD(float, wheelSkidSoundPitch, 1);
  FIELD(float, gearShiftingSoundPitch, 1);
  FIELD(float, brakesSoundPitch, 1);
  FIELD(float, windSoundPitch, 1);
  FIELD(float, turboSoundPitch, 1);
  FIELD(float, nosSoundPitch, 1);
  FIELD(float, turnIndicatorsSoundPitch, 1);
  FIELD(float, backFireSoundPitch, 1);
  FIELD(float, vehicleCollisionsSoundPitch, 1);
  FIELD(float, vehicleScratchSoundPitch, 1);
  FIELD(float, tireImpactSoundPitch, 1);
  FIELD(bool, addReverbZone, true);
  FIELD(int, audioReverbPreset, 13);

  // ---- Skid marks, sparks and deformation ----
  FIELD(bool, enableSkidTrail, true);
  FIELD(float, skidTrailCullingDistance, 350);  ///< m
  FIELD(bool, enableSkidParticles, true);
  FIELD(bool, enableVehicleContactParticles, true);
  FIELD(float, vehicleContactParticlesAmount, 0.5f);
  FIELD(float, trailerIntensity, 0.5f);
  // Guards the repair too: Frame calls ReapirVehicle only while this is on, so switching it off
  // leaves existing dents unrepaired by that call.
  FIELD(bool, enableVehicleDeformation);
  FIELD(float, maximumDeformationDistance, 0.5f);
  FIELD(float, maximumVertiexShift, 0.5f);
  FIELD(float, collisionMagnitudeThreshold, 0.1f);
  FIELD(float, deformationMultiplier, 1);

  // ---- Displays and mirrors ----
  FIELD(bool, showLedDisplay);
  FIELD(float, ledDisplayRPMBoundary, 0.75f);
  FIELD(bool, showNeedleDisplay);
  FIELD(bool, showLightButtonsDisplay);
  FIELD(bool, showWarningButtonsDisplay);
  FIELD(bool, showInputsDisplay);
  FIELD(bool, activeDisplay, true);
  FIELD(float, displayCullingDistance, 10);  ///< m
  FIELD(bool, activeMirrors, true);
  FIELD(float, mirrorsCameraCullingDistance, 200);
  // All 32 bits are set, so the mask excludes no layer.
  FIELD(uint32_t, mirrorsCameraCullingMask, ~0u);

  // ---- Moving parts ----
  FIELD(bool, enableBones, true);
  // When off, Frame skips UpdateBones. The crankshaft is still updated.
  FIELD(bool, updateFromMainScript, true);
  // Applies to the crankshaft as well as the bones. At exactly this camera distance both already
  // stand still.
  FIELD(float, bonesCullingDistance, 100);

  // ---- Camera ----
  FIELD(float, thirdPersonCameraDistanceVariation);
  FIELD(float, thirdPersonCameraHeightVariation);
  FIELD(bool, thirdPersonCameraCheckObstacles, true);
  FIELD(float, thirdPersonCameraRotationDamper, 0.92f);
  // Switches the camera shake on, and with it the shake of the steering wheel. The avatar's shake
  // has its own switch.
  FIELD(bool, useInternalBouncinessForces);
  // Multiplied by 10 and the normalized revs: 0.5 adds 5 at full revs and 2.5 at half.
  FIELD(float, engineShakeCameraBounciness, 0.5f);
  // Applies to the average over the steered wheels; on smooth ground 0.5 gives 0.05.
  FIELD(float, groundShakeCameraBounciness, 0.5f);

  // ---- Steering wheels with force feedback ----
  FIELD(bool, logi_useHShifter, true);  ///< H-pattern shifter
};

}  // namespace vehicle_sim
