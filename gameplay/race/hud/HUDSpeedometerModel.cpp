/*
 * Turns the raw figures of the player's car into the numbers and texts of the HUD. The car is
 * looked up anew in each call, so it may appear or go between two calls, and without one the
 * getters give 0. The text methods work on the value passed in; the gear text also asks the car
 * whether it shifts by itself.
 */
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"

#include <cmath>

#include "engine/core/Text.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/Settings.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

static const vehicle_sim::QVC_Main* Car() {
  return RaceSceneModel::Instance().PlayerQVCMain.Get();
}

// Rounds down also below zero, where a plain cast would turn -0.5 into 0 instead of -1.
static int Floor(float value) {
  return static_cast<int>(std::floor(value));
}

int HUDSpeedometerModel::SpeedKPH() const {
  return Car() ? Floor(Car()->rigidSpeed_kph) : 0;
}
int HUDSpeedometerModel::SpeedMPH() const {
  return Car() ? Floor(Car()->genericSpeed_kphSmoothed * kph2mphFactor) : 0;
}
int HUDSpeedometerModel::CurrentGear() const {
  return Car() ? Car()->currentGear : 0;
}
int HUDSpeedometerModel::CurrentRPM() const {
  // The integer division drops the last two digits: 6789 becomes 67, then 6700.
  return Car() ? Floor(Car()->engineRPM) / 100 * 100 : 0;
}
float HUDSpeedometerModel::NOSRemainPercent() const {
  return Car() && Car()->qvcVS.nosAmount > 0 ? 1 - Car()->currentNosConsumption / Car()->qvcVS.nosAmount : 0;
}

std::string HUDSpeedometerModel::GetSpeedTextDisplay(int speed, bool isBackgroundText) const {
  const std::string text = std::to_string(std::clamp(speed, 0, 999));
  // The clamp keeps the text to at most three digits; a longer one would make the unsigned
  // subtraction wrap around.
  return isBackgroundText ? std::string(3 - text.size(), '0') + text : text;
}

std::string HUDSpeedometerModel::GetGearDisplay(int gear) const {
  if (gear <= 0) return gear < 0 ? "R" : "N";
  return (Car() && !Car()->automaticGear ? "M" : "") + std::to_string(gear);
}

std::string HUDSpeedometerModel::GetCurrentUnitSpeedDisplay(float speedKPH, bool unitNeedUpper) const {
  const bool metric = framework::CurrentSettings().SpeedUnit() == framework::SpeedUnitType::KPH;
  const char* unit = metric ? (unitNeedUpper ? " KM/H" : " km/h") : (unitNeedUpper ? " MPH" : " mph");
  return engine::FormatFixed(metric ? speedKPH : speedKPH * kph2mphFactor, 1) + unit;
}

EngineSoundModel::Clip EngineSoundModel::LoadAudioClip(const std::string& engineSoundName,
                                                       const std::string& clipName) {
  return framework::ResourcesManager::Instance().LoadAudioClip("EngineSounds/" + engineSoundName + "/" + clipName);
}

}  // namespace gameplay
