/*
 * Fills in a car's settings and the kit's lists on behalf of an editor. The sound loaders copy
 * clip paths from the kit into the car, where a preset number selects an entry of the kit's list.
 * Load_default_audioClips takes the clips that have no presets directly and leaves the rest to the
 * loaders for preset 0.
 */
#include "vehicle_sim/authoring/SettingsEdits.hpp"

namespace vehicle_sim::SettingsEdits {

void AddWeather(QVC_Resources& kit) {
  // The element is created in place and then named. Growing the vector may move its elements, so
  // references to them must not be kept across this call.
  kit.weatherElements.emplace_back().name = "New tire weather";
}

void AddTireType(QVC_VehicleSettings& settings) {
  settings.tireTypes.emplace_back().name = "New tire type";
}

void CopyTireTypeElement(const QVC_TireType& source, QVC_TireType& destination) {
  using T = QVC_TireType;
  // Copies the listed text members through member pointers, the name and image included. A new
  // text member of QVC_TireType is copied only once it is added here.
  for (std::string T::*text : {&T::name, &T::frontTreadMaterialSource, &T::rearTreadMaterialSource,
                               &T::frontSidewallMaterialSource, &T::rearSidewallMaterialSource, &T::image})
    destination.*text = source.*text;
  destination.tireWeathers = source.tireWeathers;
}

void Load_default_audioClips(QVC_VehicleSettings& settings, const QVC_Resources& kit) {
  settings.audioClip_vehicleCollisions = kit.audioClip_vehicleCollisions;
  settings.audioClip_tireImpact = kit.audioClip_tireImpact;
  settings.audioClip_brakes = kit.audioClip_brakes;
  settings.audioClip_turnIndicators = kit.audioClip_turnIndicators;
  settings.audioClip_turbo = kit.audioClip_turbo;
  // If the kit has no entry 0 in one of these lists, the car keeps its former clips of that sort
  // while the others are still replaced.
  Load_audioClip_gearShifting(settings, kit, 0);
  Load_audioClip_wind(settings, kit, 0);
  Load_audioClip_backFire(settings, kit, 0);
}

void Load_audioClip_gearShifting(QVC_VehicleSettings& settings, const QVC_Resources& kit, int preset) {
  const QVC_GearShiftingSound* clips = ElementAt(kit.gearShiftingSounds, preset);
  if (!clips) return;
  settings.audioClipGearShiftingExtDown = clips->audioClipGearShiftingExtDown;
  settings.audioClipGearShiftingExtUp = clips->audioClipGearShiftingExtUp;
  settings.audioClipGearShiftingIntDown = clips->audioClipGearShiftingIntDown;
  settings.audioClipGearShiftingIntUp = clips->audioClipGearShiftingIntUp;
}

void Load_audioClip_wind(QVC_VehicleSettings& settings, const QVC_Resources& kit, int preset) {
  const QVC_WindSound* clips = ElementAt(kit.windSounds, preset);
  if (!clips) return;
  settings.audioClip_windExt = clips->audioClipWindExt;
  settings.audioClip_windInt = clips->audioClipWindInt;
}

void Load_audioClip_backFire(QVC_VehicleSettings& settings, const QVC_Resources& kit, int preset) {
  // All four slots are replaced together, so an empty path in the preset also clears the car's
  // clip.
  if (const QVC_BackFireSound* clips = ElementAt(kit.backFireSounds, preset))
    settings.audioClip_backFireSound = {clips->backFireSound1, clips->backFireSound2, clips->backFireSound3,
                                        clips->backFireSound4};
}

void Load_audioClip_NOS(QVC_VehicleSettings& settings, const QVC_Resources& kit) {
  settings.audioClip_NOS = kit.audioClip_NOS;
}

}  // namespace vehicle_sim::SettingsEdits
