/*
 * Fills the speedometer and the minimap frame from the race state, anew on each refresh and
 * without keeping values of its own. The speedometer reads the settings first, then takes speed,
 * RPM, gear and boost from HUDSpeedometerModel, and the camera and car from RaceSceneModel. The
 * needle and the RPM colour are computed from arc amounts set just before them, so those lines
 * must keep their order.
 */
#include "gameplay/race/hud/HUDGauges.hpp"

#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/flow/RaceMiniMapComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"

namespace gameplay {

void HUDSpeedometerPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  constexpr float kSpeedHeadroom = 20;  // km/h of scale beyond the car's top speed, whatever unit the digits have
  constexpr float kNeedleSweep = 180;   // degrees
  constexpr float kFullScaleRPM = 9000;
  constexpr float kRedline = 0.8f;  // of the full scale
  constexpr float kRPMArcAlpha = 0.8f;

  const SettingConfig& settings = SettingModel::Instance().Config;
  root->SetActive(settings.EnableHUDSpeedometer);
  if (!settings.EnableHUDSpeedometer) return;
  const HUDSpeedometerModel& car = HUDSpeedometerModel::Instance();
  const RaceSceneModel& race = RaceSceneModel::Instance();

  const bool showsMirror = race.PlayerQVCCamera && race.PlayerQVCMain && race.PlayerQVCMain->mirrorCameraStatus;
  root->SetLocalPosition((showsMirror ? cockpitPlace : place)->LocalPosition());

  const bool isMetric = settings.SpeedUnit == framework::SpeedUnitType::KPH;
  const int speed = isMetric ? car.SpeedKPH() : car.SpeedMPH();
  speedBackgroundText->text = car.GetSpeedTextDisplay(speed, true);
  speedText->text = car.GetSpeedTextDisplay(speed, false);
  speedUnitText->text = isMetric ? "km/h" : "mph";
  const auto* performance = race.CurrentDrivingVehiclePerformanceConfig;
  const float maxSpeed = (performance ? static_cast<float>(performance->maxspeed()) : 0) + kSpeedHeadroom;
  // With a top speed of 180 the scale ends at 200, so 100 km/h fills 0.5 of the arc and turns the
  // needle by -90 degrees. Without a config the scale is the headroom alone, which keeps the
  // divisor above zero.
  speedArc->arcAmount = engine::Clamp01(static_cast<float>(car.SpeedKPH()) / maxSpeed);
  needle->SetLocalRotation(engine::Quat::Euler(0, 0, -kNeedleSweep * speedArc->arcAmount));

  tachometerText->text = std::to_string(car.CurrentRPM()) + "rpm";
  rpmArc->arcAmount = engine::Clamp01(static_cast<float>(car.CurrentRPM()) / kFullScaleRPM);
  // The colour jumps at the redline: 6300 rpm gives 0.7 and stays white, 8100 gives 0.9 and leaves
  // green and blue at about 0.1.
  const float whiteness = rpmArc->arcAmount > kRedline ? 1 - rpmArc->arcAmount : 1;
  rpmArc->arcColor = {1, whiteness, whiteness, kRPMArcAlpha};
  gearText->text = car.GetGearDisplay(car.CurrentGear());

  nOSRootTransform->SetActive(race.PlayerQVCMain && race.PlayerQVCMain->qvcVS.useNOS);
  nosArc->arcAmount = engine::Clamp01(car.NOSRemainPercent());
}

void HUDMapPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const auto* miniMap = RaceSceneSystem::Instance().GetComponent<RaceMiniMapComponent>();
  root->SetActive(SettingModel::Instance().Config.EnableHUDMap && miniMap);
  if (miniMap) miniMapRawImage->texture = miniMap->Picture();
}

}  // namespace gameplay
