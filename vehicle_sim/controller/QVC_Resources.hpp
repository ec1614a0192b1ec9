/*
 * Gathers the settings that all cars share into one asset class, with the smaller structs as its
 * building blocks. The sound and weather structs are elements of its lists, the keyboard has one
 * set of bindings, and the gamepad names appear twice, each time under another prefix. The driving
 * code reads the values from here; each wheel, for example, looks up the surface it touches in the
 * ground list. A wheel keeps a pointer to the entry it found, so that list must not grow, shrink
 * or be reordered while cars are running.
 */
#pragma once
#include "engine/objects/Templates.hpp"
#include "vehicle_sim/common/QVC_EngineSound.hpp"
#include "vehicle_sim/common/QVC_GroundMaterial.hpp"
#include "vehicle_sim/controller/QVC_VehicleSettings.hpp"

namespace vehicle_sim {

enum class QVC_Controller { Keyboard, MousePointer, LogitechSteeringWheel, Mobile, XBox360One, PS4 };
// The names stand in enumerator order, so a value can serve as the index: Mobile is 3, and element
// 3 is "Mobile". Add or move a controller in both lists at once, or the values after it get the
// wrong names.
constexpr auto NamesOf(QVC_Controller) {
  return std::to_array<const char*>(
      {"Keyboard", "MousePointer", "LogitechSteeringWheel", "Mobile", "XBox360One", "PS4"});
}
enum class QVC_MobileController { Buttons, AutoThrottleBrake, Gyro, GyroAutoThrottleBrake, Joystick };
// Same order rule as for the controllers: Gyro is 2, and element 2 is "Gyro".
constexpr auto NamesOf(QVC_MobileController) {
  return std::to_array<const char*>({"Buttons", "AutoThrottleBrake", "Gyro", "GyroAutoThrottleBrake", "Joystick"});
}

struct QVC_Weather {
  FIELDS(QVC_Weather)
  FIELD(std::string, name);
  FIELD(float, temperature, 25);       ///< °C
  FIELD(float, relativeHumidity, 40);  ///< improves engine cooling; clamped to 1

  // The game doesn't use these yet.
  FIELD(float, rain, 0);
  FIELD(Vec3, wind, 10, 0, 10);
};

// One clip for each shift direction, held once for Ext and once for Int, so a full set is four
// clips.
struct QVC_GearShiftingSound {
  FIELDS(QVC_GearShiftingSound)
  FIELD(std::string, audioClipGearShiftingExtDown);
  FIELD(std::string, audioClipGearShiftingExtUp);
  FIELD(std::string, audioClipGearShiftingIntDown);
  FIELD(std::string, audioClipGearShiftingIntUp);
};
struct QVC_WindSound {
  FIELDS(QVC_WindSound)
  FIELD(std::string, audioClipWindExt);
  FIELD(std::string, audioClipWindInt);
};
// Four separate fields, not a list: a fifth clip needs a new field here and code that reads it.
struct QVC_BackFireSound {
  FIELDS(QVC_BackFireSound)
  FIELD(std::string, backFireSound1);
  FIELD(std::string, backFireSound2);
  FIELD(std::string, backFireSound3);
  FIELD(std::string, backFireSound4);
};

/// Axis and button names of one gamepad type.
struct PadNames {
  // The defaults carry no prefix of a gamepad type. With() puts it on, so a default changed here
  // reaches both the xbox and the ps4 set.
  FIELDS(PadNames)
  FIELD(std::string, HorizontalInput, "Horizontal");
  FIELD(std::string, TriggerLeftInput, "TriggerLeft");
  FIELD(std::string, TriggerRightInput, "TriggerRight");
  FIELD(std::string, Handbrake, "B");
  FIELD(std::string, StartStopEngine, "Y");
  FIELD(std::string, LowBeamHeadlights, "LB");
  FIELD(std::string, HighBeamHeadlights, "RB");
  FIELD(std::string, HazardIndicator, "DPadVertical");
  // RB is also the default of HighBeamHeadlights, and LB, on the next field, that of
  // LowBeamHeadlights. Moving one of these buttons to another name means changing two fields.
  FIELD(std::string, ShiftGearUp, "RB");
  FIELD(std::string, ShiftGearDown, "LB");
  FIELD(std::string, NOS, "A");
  FIELD(std::string, ChangeVehicleCamera, "Back");
  FIELD(std::string, LookBack, "ClickRight");

  // The separator belongs to the prefix: with "Xbox_", the handbrake's "B" becomes "Xbox_B". It
  // returns a whole new set, which lets QVC_Resources use it as a field's default.
  static PadNames With(const std::string& prefix);  ///< in front of these names: "Xbox_"

  // The game doesn't use these yet.
  FIELD(std::string, VerticalInput, "Vertical");
  FIELD(std::string, MouseXInput, "MouseX");
  FIELD(std::string, MouseYInput, "MouseY");
  FIELD(std::string, Indicator, "DPadHorizontal");
  FIELD(std::string, TrailerAttachDetach, "ClickLeft");
};

/// Keyboard bindings, by key name.
struct KeyboardKeys {
  FIELDS(KeyboardKeys)
  FIELD(bool, useInputGetAxis);  ///< named axes instead of single keys
  // No two defaults in this struct share a key. Among the letters just H and Y are still free, so
  // check the whole list before binding a new action.
  FIELD(std::string, ThrottleInput, "W");
  FIELD(std::string, BrakeInput, "S");
  FIELD(std::string, SteeringLeftInput, "A");
  FIELD(std::string, SteeringRightInput, "D");
  FIELD(std::string, StartStopEngine, "E");
  FIELD(std::string, Handbrake, "Space");
  FIELD(std::string, NOS, "F");
  FIELD(std::string, BeamLights, "L");
  FIELD(std::string, HighBeamLights, "Q");
  FIELD(std::string, HazardIndicator, "I");
  FIELD(std::string, LeftBlinkersIndicator, "J");
  FIELD(std::string, RightBlinkersIndicator, "K");
  FIELD(std::string, ResetVehicle, "R");
  FIELD(std::string, ToggleAutomaticGear, "G");
  FIELD(std::string, ShiftGearUp, "P");
  FIELD(std::string, ShiftGearDown, "O");
  FIELD(std::string, ChangeVehicleCameraUp, "C");
  FIELD(std::string, ChangeVehicleCameraDn, "V");
  FIELD(std::string, ChangeVehicleUp, "Z");
  FIELD(std::string, ChangeVehicleDn, "X");
  FIELD(std::string, LookBackCamera, "B");
  FIELD(std::string, LookRightCamera, "M");
  FIELD(std::string, LookLeftCamera, "N");
  FIELD(std::string, ChangeVehicleCameraAngle, "U");
  FIELD(std::string, DetachTrailer, "T");
};

/// Button indices of a racing wheel.
struct WheelButtons {
  FIELDS(WheelButtons)
  FIELD(int, StartStopEngine, 10);
  FIELD(int, Handbrake, 1);
  FIELD(int, ShiftGearUp, 4);
  FIELD(int, ShiftGearDown, 5);
  FIELD(int, BeamLights, 9);
  FIELD(int, HighBeamLights, 8);
  FIELD(int, HazardIndicator, 3);
  FIELD(int, NOS, 0);
  FIELD(int, ChangeVehicleCamera, 6);
  FIELD(int, LookBack, 7);
};

/// Settings shared by all cars. Get them through KitAssets.
class QVC_Resources : public AssetBase {
 public:
  // Has to change together with the asset's place.
  static constexpr const char* kPath = "Assets/QVC_Resources";
  FIELDS(QVC_Resources)
  FIELD(QVC_Controller, qvc_controller, QVC_Controller::Keyboard);
  FIELD(QVC_MobileController, qvc_mobileController, QVC_MobileController::Buttons);

  // ---- mixer groups ----
  FIELD(std::string, audioMixerMaster);
  // Groups are held as strings, so the compiler doesn't notice a misspelt or renamed one.
  FIELD(std::string, audioMixerGroupEngine);
  FIELD(std::string, audioMixerGroupWheelMove);
  FIELD(std::string, audioMixerGroupWheelSkid);
  FIELD(std::string, audioMixerGroupGearShifting);
  FIELD(std::string, audioMixerGroupBrakes);
  FIELD(std::string, audioMixerGroupWind);
  FIELD(std::string, audioMixerGroupTurbo);
  FIELD(std::string, audioMixerGroupNOS);
  FIELD(std::string, audioMixerGroupTurnIndicators);
  FIELD(std::string, audioMixerGroupBackFire);
  FIELD(std::string, audioMixerGroupVehicleCollisions);
  FIELD(std::string, audioMixerGroupWheelImpact);

  // ---- sounds ----
  FIELD(std::vector<QVC_EngineSound>, qvc_engineSound);
  FIELD(std::vector<QVC_GearShiftingSound>, gearShiftingSounds);
  FIELD(std::vector<QVC_WindSound>, windSounds);
  FIELD(std::vector<QVC_BackFireSound>, backFireSounds);
  FIELD(std::string, audioClip_turbo);
  FIELD(std::string, audioClip_NOS);
  FIELD(std::string, audioClip_turnIndicators);
  FIELD(std::string, audioClip_brakes);
  // The number of slots is part of the type: a seventh clip needs a change here, not just in the
  // asset.
  FIELD(ClipSlots<6>, audioClip_vehicleCollisions);
  FIELD(ClipSlots<3>, audioClip_tireImpact);

  // ---- ground and physics ----
  FIELD(std::string, qvc_physicMaterial_Vehicle);              ///< of the cars' colliders
  // Wheels search by exact physicMaterial name and take the first match, so a second entry with
  // the same name is never reached. A surface that isn't listed gets entry 0. With an empty list
  // the wheels have no ground material, and thus no ground factor on their grip and no random
  // bumps.
  FIELD(std::vector<QVC_GroundMaterial>, qvc_groundMaterial);  ///< the first one is the fallback
  FIELD(bool, changeFixedDeltaTime, true);
  // 0.02 s makes 50 steps a second. Wheels draw their random bumps once a step, so a step of 0.01
  // s would double the draws and the average number of bumps.
  FIELD(float, fixedDeltaTime, 0.02f);           ///< s; the cars are tuned for this step
  // 8 radians/s is about 1.27 turns, or 458 degrees, a second.
  FIELD(float, maxRigidbodyAngularVelocity, 8);  ///< radians/s
  FIELD(std::vector<QVC_Weather>, weatherElements);

  // ---- template paths of car parts; absent in headless builds ----
  FIELD(std::string, qvc_WheelStatus);
  FIELD(std::string, qvc_TireButtonSelector);
  FIELD(std::string, qvc_InputPedals);
  FIELD(std::string, qvc_ContactParticles);
  FIELD(std::string, qvc_SteeringWheelHand);
  FIELD(std::string, qvc_IKPositions);
  FIELD(std::string, qvc_DriverJoint);
  FIELD(std::string, ragDollJoints);  ///< one child for each joint, with its limits

  // ---- controls ----
  FIELD(KeyboardKeys, kb);
  // Same default names as the ps4 set, told apart by the prefix: ShiftGearUp is "Xbox_RB" here and
  // "PS4_RB" there.
  FIELD(PadNames, xbox, PadNames::With("Xbox_"));
  FIELD(PadNames, ps4, PadNames::With("PS4_"));
  FIELD(float, uiButtonPressSensitivity, 3);
  FIELD(float, uiButtonReleaseSensitivity, 5);
  // Gyro, joystick and mouse pointer each have their own steering and pedal values, so tuning one
  // leaves the others alone.
  FIELD(float, gyroSteerSensitivity, 0.4f);
  FIELD(float, gyroGasBrakeSensitivity, 0.4f);
  FIELD(float, gyroAngleAmplifier, 0.3f);
  FIELD(float, joySteerSensitivity, 0.4f);
  FIELD(float, joyGasBrakeSensitivity, 0.4f);
  FIELD(float, mousePointerSteerSensitivity, 0.4f);
  FIELD(float, mousePointerGasBrakeSensitivity, 0.4f);
  FIELD(bool, automaticGear, true);
  FIELD(bool, logi_useHShifter, true);

  // The game doesn't use these yet.
  FIELD(std::vector<QVC_VehicleSettings>, qvcVehicleSettings);  ///< presets for new cars
  FIELD(std::string, qvc_VehicleRoot);
  FIELD(std::string, qvc_Canvas);
  FIELD(std::string, qvc_LightAndLensFlare);
  FIELD(std::string, qvc_TrailerStand);
  FIELD(std::string, qvc_InternalDigitalDisplay);
  FIELD(std::string, qvc_InternalNeedleDisplay);
  FIELD(std::string, qvc_Exhaust);
  FIELD(std::string, qvc_Driver);
  FIELD(std::vector<std::string>, qvc_DriverJoints);
  FIELD(WheelButtons, logiSteering);
};

}  // namespace vehicle_sim
