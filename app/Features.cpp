#include "app/Features.hpp"

#include "framework/registry/Managers.hpp"
#include "framework/screens/UIModuleManager.hpp"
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

namespace {

template <class Model>
void ProvideModel(std::string_view name) {
  framework::ModelManager::Instance().members.Provide<Model>(name, []() -> Model& { return Model::Instance(); });
}

void ProvideModels() {
  ProvideModel<gameplay::DownloadProgressModel>("DownloadProgressModel");
  ProvideModel<gameplay::ModuleEntryModel>("ModuleEntryModel");
  ProvideModel<gameplay::NoticeModel>("NoticeModel");
  ProvideModel<gameplay::RaceSceneModel>("RaceSceneModel");
  ProvideModel<gameplay::HUDSpeedometerModel>("HUDSpeedometerModel");
  ProvideModel<gameplay::EngineSoundModel>("EngineSoundModel");
  ProvideModel<gameplay::DashboardModel>("DashboardModel");
  ProvideModel<gameplay::VehicleControlsModel>("VehicleControlsModel");
}

}  // namespace

void ProvideFeatures() {
  ProvideModels();
  framework::UIModuleManager& screens = framework::UIModuleManager::Instance();
  screens.Provide<gameplay::DownloadProgressModule>("DownloadProgress");
  screens.Provide<gameplay::RaceReadyModule>("RaceReady");
  screens.Provide<gameplay::SplashBackgroundModule>("SplashBackground");
  screens.Provide<gameplay::VehicleControlsModule>("VehicleControls");
}

}  // namespace app
