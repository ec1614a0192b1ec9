/*
 * Reveals one new car in a scene of its own. The car is chosen through GetNewCarModel, and the
 * component reads that choice when it is created after loading. Entering closes two menu panels
 * and shows a loading screen, then opens the new-car panel, which receives the close callback.
 */
#include "gameplay/garage/scene/GetNewCarSceneSystem.hpp"

#include "framework/cameras/CameraManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"
#include "gameplay/garage/scene/Showroom.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

void GetNewCarModel::SetNewCarConfig(int vehicleID) {
  NewCarConfig = framework::VehicleConfigModel::Instance().GetConfigByID(vehicleID);
}

void GetNewCarSceneVehicleManagermentComponent::InitEntity() {
  GetNewCarModel& model = GetNewCarModel::Instance();
  // An earlier car is still there if the scene was already the current one.
  if (model.VehicleGameObject) framework::GameWorld().Destroy(*model.VehicleGameObject);
  // An unknown vehicle ID leaves the scene without a car, but the panel still opens.
  if (!model.NewCarConfig) return;
  if (vehicle_sim::QVC_Main* car = DisplayedCar::Spawn(*model.NewCarConfig))
    model.SetCurrentVehicleGameObject(car->GetObject());
}

void GetNewCarSceneSystem::EnterGetNewCarScene(framework::Callback closeSceneCallback,
                                               framework::Callback loadSceneFinishCallback) {
  using framework::PanelMessageID;
  framework::Send(PanelMessageID::VehiclesPanel_Close);
  framework::Send(PanelMessageID::MainMenuPanel_Close);
  LoadingManager::Instance().ShowLoading(LoadingType::AllBlackTransit);
  // Both callbacks are copied, because loading may outlast this call.
  const auto onLoaded = [this, closeSceneCallback, loadSceneFinishCallback] {
    // This is the caller's last chance to choose the car, as the component created below reads the
    // model.
    if (loadSceneFinishCallback) loadSceneFinishCallback();
    framework::Send(PanelMessageID::GetNewCarPanel_OpenWithCloseCallback, closeSceneCallback);
    CreateComponents<GetNewCarSceneVehicleManagermentComponent>();
    LoadingManager::Instance().CloseLoading(0);
    framework::CameraManager::Instance().SetAudioListenerActive(false);
  };
  framework::AppSceneManager::Instance().EnterScene(records::SceneID::GetNewCarScene, onLoaded);
}

}  // namespace gameplay
