#pragma once
#include "framework/registry/Feature.hpp"
#include "framework/sound/AudioManager.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Speed, gear, RPM and boost of the player's car, as the HUD shows them. All 0 without a car.
class HUDSpeedometerModel : public framework::ModelSingleton<HUDSpeedometerModel> {
 public:
  static constexpr float kph2mphFactor = 0.6213712f;
  int SpeedKPH() const;
  int SpeedMPH() const;
  int CurrentGear() const;
  int CurrentRPM() const;          ///< in whole hundreds
  float NOSRemainPercent() const;  ///< 1 full, 0 empty

  std::string GetSpeedTextDisplay(int speed, bool isBackgroundText) const;  ///< up to 999; the background has zeros
  std::string GetGearDisplay(int gear) const;                               ///< R, N, 3, or M3 when shifting by hand
  std::string GetCurrentUnitSpeedDisplay(float speedKPH, bool unitNeedUpper) const;  ///< 123.4 km/h
};

/// The clips of a car's engine.
class EngineSoundModel : public framework::ModelSingleton<EngineSoundModel> {
 public:
  using Clip = engine::Asset<engine::SoundClip>;
  using Car = records::VehicleConfig;

  // The game doesn't use these yet.
  Clip GetLowOffClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "low_off"); }
  Clip GetLowOnClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "low_on"); }
  Clip GetMediumOffClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "med_off"); }
  Clip GetMediumOnClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "med_on"); }
  Clip GetHighOffClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "high_off"); }
  Clip GetHighOnClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "high_on"); }
  Clip GetIdleClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "idle"); }
  Clip GetStartClip(const Car& car) { return LoadAudioClip(car.enginesounds(), "startup"); }
  Clip LoadAudioClip(const std::string& engineSoundName, const std::string& clipName);
};

/// The model of the in-race dashboard; it has no state.
class DashboardModel : public framework::ModelSingleton<DashboardModel> {};

}  // namespace gameplay
