/*
 * Registers the race display's modules: lap info, speedometer and map first, then the hints,
 * hiding, wrong-way and achievement modules.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/hud/HUDBanners.hpp"
#include "gameplay/hud/HUDGauges.hpp"
#include "gameplay/hud/HUDLapInfo.hpp"

namespace gameplay {

void RegisterHud(FeatureList& features) {
  features.Provide<HUDLapInfoModule, HUDSpeedometerModule, HUDMapModule>();
  features.Provide<NewLapHintModule, HUDHidingModule, WrongWayModule, HUDAchievementModule>();
}

}  // namespace gameplay
