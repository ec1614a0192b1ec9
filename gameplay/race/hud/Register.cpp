/*
 * Names the race HUD's models and panel modules to the caller's feature list by type alone, the
 * models first and then the modules.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/hud/HUDBanners.hpp"
#include "gameplay/race/hud/HUDGauges.hpp"
#include "gameplay/race/hud/HUDLapInfo.hpp"
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"

namespace gameplay {

void RegisterRaceHud(FeatureList& features) {
  features.Provide<DashboardModel, EngineSoundModel, HUDSpeedometerModel>();
  features.Provide<HUDLapInfoModule, HUDSpeedometerModule, HUDMapModule>();
  features.Provide<NewLapHintModule, HUDHidingModule, WrongWayModule, HUDAchievementModule>();
}

}  // namespace gameplay
