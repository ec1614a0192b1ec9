/*
 * Takes the player into the garage scene and out again, and passes vehicle edit messages on to the
 * scene's components. Entering closes the open panels and shows a loading screen. Once the scene
 * is loaded, the caller's callback runs, the components are created and the vehicle list opens.
 * The exit callback is kept until LeaveGarage.
 */
#include "gameplay/garage/scene/GarageSceneSystem.hpp"

#include "framework/bus/PanelManager.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"
#include "gameplay/garage/scene/GarageComponents.hpp"
#include "gameplay/race/vehicles/VehicleMessageID.hpp"

namespace gameplay {

void GarageSceneSystem::AddListener() {
  SceneSystem::AddListener();
  using System = GarageSceneSystem;
  framework::Listen<&System::OnCustomVehicle>(VehicleMessageID::StanceEdited, this);
  framework::Listen<&System::RefreshForPainting>(VehicleMessageID::PaintingEdited, this);
  framework::Listen<&System::UpdateForLicensePlate>(VehicleMessageID::LicensePlateEdited, this);
  // Dropped edits need no handler of their own, because refreshing the car applies the player's
  // settings again.
  framework::Listen<&System::RefreshEntity>(VehicleMessageID::EditsDropped, this);
}

void GarageSceneSystem::EnterGarageScene(framework::Callback loadSceneFinishCallback,
                                         framework::Callback exitGarageSceneCallback) {
  exitGarageSceneCallback_ = std::move(exitGarageSceneCallback);
  framework::PanelManager::Instance().CloseAllOpenedPanel();
  LoadingManager::Instance().ShowLoading(LoadingType::GarageSceneLoading);
  const auto onLoaded = [this, callback = std::move(loadSceneFinishCallback)] {
    // Runs before the components are created, so the caller can still set up what they read.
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
  // The member is emptied before the call, so a second LeaveGarage does nothing, and the callback
  // may enter the garage again and store a new one.
  if (const framework::Callback exit = std::exchange(exitGarageSceneCallback_, {})) exit();
}

}  // namespace gameplay
