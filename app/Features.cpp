/*
 * Registers eight models and four modules with the framework through one Provide call per class.
 */
#include "app/Features.hpp"

#include "framework/registry/Provide.hpp"
#include "gameplay/download_progress/DownloadProgress.hpp"
#include "gameplay/download_progress/DownloadProgressModel.hpp"
#include "gameplay/module_entry/ModuleEntryModel.hpp"
#include "gameplay/notice/NoticeModel.hpp"
#include "gameplay/race/HUDSpeedometerModel.hpp"
#include "gameplay/race/RaceSceneModel.hpp"
#include "gameplay/race_ready/RaceReady.hpp"
#include "gameplay/splash_background/SplashBackground.hpp"
#include "gameplay/vehicle_controls/VehicleControls.hpp"

namespace app {

void ProvideFeatures() {
  using namespace gameplay;
  using framework::Provide;
  // Models come first, modules after them. Download progress and vehicle controls have one of
  // each, so removing or renaming such a feature concerns both groups.
  Provide<DashboardModel>();
  Provide<DownloadProgressModel>();
  Provide<EngineSoundModel>();
  Provide<HUDSpeedometerModel>();
  Provide<ModuleEntryModel>();
  Provide<NoticeModel>();
  Provide<RaceSceneModel>();
  Provide<VehicleControlsModel>();

  Provide<DownloadProgressModule>();
  Provide<RaceReadyModule>();
  Provide<SplashBackgroundModule>();
  Provide<VehicleControlsModule>();
}

}  // namespace app
