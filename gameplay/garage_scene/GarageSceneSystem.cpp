/*
 * Takes the player into the garage scene and out again. Entering closes the open panels, covers
 * the change with a loading screen and, once the scene is loaded, runs the caller's callback,
 * creates the components and opens the car list. The exit callback is kept until LeaveGarage.
 */
#include "gameplay/garage_scene/GarageSceneSystem.hpp"

#include "framework/bus/PanelManager.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "gameplay/garage_scene/GarageComponents.hpp"
#include "gameplay/loading/LoadingManager.hpp"

namespace gameplay {

void GarageSceneSystem::EnterGarageScene(framework::Callback loadSceneFinishCallback,
                                         framework::Callback exitGarageSceneCallback) {
  exitGarageSceneCallback_ = std::move(exitGarageSceneCallback);
  framework::PanelManager::Instance().CloseAllOpenedPanel();
  LoadingManager::Instance().ShowLoading(LoadingType::GarageSceneLoading);
  const auto onLoaded = [this, callback = std::move(loadSceneFinishCallback)] {
    // The caller goes first, so whatever it prepares is in place before the car list opens.
    if (callback) callback();
    OnSceneLoadFinish();
  };
  framework::AppSceneManager::Instance().EnterScene(records::SceneID::GarageScene, onLoaded);
}

void GarageSceneSystem::OnSceneLoadFinish() {
  constexpr float kLoadingScreenDelay = 1;  // s
  CreateComponents<GarageCameraComponent, GarageVehicleComponent>();
  framework::Send(framework::PanelMessageID::VehicleListPanel_Open);
  LoadingManager::Instance().CloseLoading(kLoadingScreenDelay);
  framework::CameraManager::Instance().SetAudioListenerActive(false);
}

void GarageSceneSystem::LeaveGarage() {
  ForEachComponent(&IGarageSceneComponent::OnLeaveGarageScene);
  // The callback is taken out before it runs, so a second leave can't repeat it, and one that
  // enters the garage again keeps its new callback.
  if (const framework::Callback exit = std::exchange(exitGarageSceneCallback_, {})) exit();
}

}  // namespace gameplay
