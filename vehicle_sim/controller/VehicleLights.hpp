#pragma once
#include "engine/math/Color.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

enum Light_Types {
  lowBeam,
  highBeam,
  reverse,
  brake,
  rearParking,
  frontParking,
  turnFrontLeft,
  turnFrontRight,
  turnRearLeft,
  turnRearRight,
  kLightTypes
};
constexpr auto NamesOf(Light_Types) {
  return std::to_array<const char*>({"lowBeam", "highBeam", "reverse", "brake", "rearParking", "frontParking",
                                     "turnFrontLeft", "turnFrontRight", "turnRearLeft", "turnRearRight"});
}
constexpr std::array<const char*, kLightTypes> kLightNames = {
    "Low Beam",      "High Beam",       "Reverse",          "Brake",          "Rear Parking",
    "Front Parking", "Turn Front Left", "Turn Front Right", "Turn Rear Left", "Turn Rear Right"};

enum class LightsStatus { OFF, parkingON, lowBeamON, highBeamON };

/// A lamp mesh that turns emissive or visible while its light is on.
struct QVC_EmissionLight {
  FIELDS(QVC_EmissionLight)
  FIELD(Ref<Object>, emissioneMesh);
  FIELD(int, materialIndex, 0);
  FIELD(bool, EmissionHideMesh);  ///< the mesh shows only while lit
  FIELD(float, alpha, 1);
  FIELD(float, intensity, 1);
  FIELD(bool, preserveColor);  ///< keeps its own colour
  Color originalColor;
};

/// One of the ten lights of a car.
struct QVC_VehicleLight {
  FIELDS(QVC_VehicleLight)
  FIELD(Color, mainLightColor);
  FIELD(float, mainIntensity, 1);
  FIELD(float, switchSmooth, 10);  ///< fade rate, 1/s
  FIELD(bool, EmissionOn, true);
  FIELD(std::vector<QVC_EmissionLight>, emissionLight);
  FIELD(std::vector<Ref<Object>>, lightSpotAndLensFlares);  ///< lamps may add themselves when they wake
  FIELD(bool, lightSpotOn);
  FIELD(float, lightSpotIntensity, 0.5f);
  FIELD(float, lightSpotRange, 0.5f);  ///< m
  FIELD(float, lightSpotAngle, 90);    ///< degrees
  FIELD(uint32_t, lightSpotCullingMask, ~0u);
  FIELD(bool, lensFlaresOn);
  FIELD(float, lensFlareBrightness, 0.25f);
  FIELD(float, lensFlareFadeSpeed, 20);
  bool mainLightOn = false;
  bool isShownDark = false;  ///< skips updates while it stays off
  float currentMainIntensity = 1;
  float smoothedMainIntensity = 0;  ///< 0 to 1; faded by QVC_LightController, so it stays 0 without one
};

struct VehicleLights {
  FIELDS(VehicleLights)
  using All = std::array<QVC_VehicleLight, kLightTypes>;
  FIELD(All, vehicleLights);
  LightsStatus lightsStatus = LightsStatus::OFF;
  bool hazardButtonActive = false;
  bool lightTurnLeftActive = false;
  bool lightTurnRightActive = false;
  float lightTurnBlinkTime = 0;  ///< s of game time, of the next blink
};

}  // namespace vehicle_sim
