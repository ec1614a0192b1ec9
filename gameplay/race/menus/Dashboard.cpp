/*
 * Runs the options popup that lies over a race in progress. Opening it takes the racing panels
 * away and closing it brings them back, both only while IsRacing holds. The camera buttons and the
 * developer toggles go through OnClickThenClose, which checks the race, runs the action and closes
 * the popup. The camera table ties button numbers to camera types, both for the clicks and for the
 * mark on the current view.
 */
#include "gameplay/race/menus/Dashboard.hpp"

#include "engine/ui/elements/Image.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/controls/VehicleControlsModel.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

namespace {

/// By the number of the button.
constexpr std::pair<int, Camera_Type> kCameraTypes[] = {{1, Camera_Type::THIRD_PERSON},
                                                        {3, Camera_Type::EXTERNAL_FIXED},
                                                        {4, Camera_Type::EXTERNAL_FLOATING},
                                                        {5, Camera_Type::DETACHED_FIXED},
                                                        {6, Camera_Type::DETACHED_FIXED_ORIENTED}};

// The actions below dereference the player's driver and camera without a check of their own, so
// they must run only when this is true.
bool IsRacing() {
  const RaceSceneModel& race = RaceSceneModel::Instance();
  return race.CurrentState == RaceSceneState::Racing && race.PlayerQVAIMain && race.PlayerQVCCamera;
}

RaceQVCComponent& Simulation() {
  return *RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>();
}

void ChangeCamera(Camera_Type type) {
  RaceSceneModel& race = RaceSceneModel::Instance();
  race.PlayerQVCCamera->ShowVehicleView(type);
  race.SaveCameraType();
}

void ToggleHelpArrows() {
  vehicle_sim::QVAI_Main& driver = *RaceSceneModel::Instance().PlayerQVAIMain;
  const bool show = !driver.qvaiCore.qvaiVS.showHelpArrows;
  // Both flags get the same value before the reset, also when they differed until now; the first
  // one decides the direction.
  driver.qvaiCore.qvaiVS.showHelpArrows = show;
  driver.showArrows = show;
  driver.ResetHelpArrows();
}

void ToggleAIDrive() {
  Simulation().SetSelfVehicleAIControl(!RaceSceneModel::Instance().PlayerQVAIMain->MaximumPilotThrottleAI());
}

void ToggleTVCamera() {
  Simulation().QVAISceneManager->ToggleTVCamera();
  RaceSceneModel::Instance().PlayerQVCCamera->ChangeCamera(0);
}

}  // namespace

// ---- DashboardPanel ----

void DashboardPanel::Awake() {
  OnClick(backgroundCloseButton, [this] { Module.OnCloseClick(); });
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  for (const auto& entry : kCameraTypes)
    OnClickThenClose(CameraButton(entry.first), [type = entry.second] { ChangeCamera(type); });
  // Plain OnClick, because the OnCloseClick in OnClickThenClose would bring the racing panels
  // back. The opening message comes last so that closing all panels doesn't take the new one with
  // it.
  OnClick(hideHUDButton, [] {
    framework::PanelManager::Instance().CloseAllOpenedPanel();
    framework::Send(framework::PanelMessageID::HUDHidingPanel_Open);
  });

  developerTitle->SetActive(framework::AppReleaseMode::isDebugMode);
  developerButtons->SetActive(framework::AppReleaseMode::isDebugMode);
  OnClickThenClose(*toggleHelpArrowButton, ToggleHelpArrows);
  OnClickThenClose(*toggleAIDriveButton, ToggleAIDrive);
  OnClickThenClose(*toggleTVCameraButton, ToggleTVCamera);
  OnClick(closeAllPanelButton, [] {
    framework::Send(framework::PanelMessageID::GMInfoPanel_Close);
    framework::PanelManager::Instance().CloseAllOpenedPanel();
  });
}

void DashboardPanel::OnClickThenClose(engine::Button& button, Callback action) {
  // The race is checked at the click, not when the button is wired, since it can end while the
  // popup is open; the popup closes in either case.
  OnClick(button, [this, action = std::move(action)] {
    if (IsRacing()) action();
    Module.OnCloseClick();
  });
}

// Each number in kCameraTypes needs an object of that name in the panel, such as
// "ChangeCamera3_Button" for 3.
engine::Button& DashboardPanel::CameraButton(int number) const {
  return *cameraPositions->Find("ChangeCamera" + std::to_string(number) + "_Button")->Get<engine::Button>();
}

void DashboardPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const QVS_Camera* camera = RaceSceneModel::Instance().PlayerQVCCamera.Get();
  if (!camera) return;
  // A camera type that isn't in the table leaves all these buttons unmarked.
  for (const auto& [number, type] : kCameraTypes)
    CameraButton(number).GetObject().Find("Selected_Image")->SetActive(type == camera->currentCameraType);
}

// ---- DashboardModule ----

void DashboardModule::AddListener() {
  framework::Listen<&DashboardModule::RefreshPanel>(framework::ModuleMessageID::PlayerQVCCameraSetFinish, this);
}

/// The key that opens the popup also closes it.
void DashboardModule::Update(float deltaTime) {
  PanelModule::Update(deltaTime);
  const VehicleControlsModel& controls = VehicleControlsModel::Instance();
  // The else keeps one press from closing the popup and opening it again in the same update.
  if (HasPanel() && controls.WasPressed(RaceCommand::Options))
    OnCloseClick();
  else if (controls.WasGiven(RaceCommand::Options))
    framework::Send(framework::PanelMessageID::DashboardPanel_Open);
}

void DashboardModule::OpenPanel(const framework::MessageParams& parameters) {
  // Checked before the racing panels close; otherwise a refused opening would leave the player
  // without a HUD.
  if (!IsRacing()) return;
  RaceSceneSystem::Instance().CloseAllRacingRelatedPanel();
  PanelModule::OpenPanel(parameters);
}

void DashboardModule::OnCloseClick() {
  PanelModule::OnCloseClick();
  if (IsRacing()) RaceSceneSystem::Instance().OpenAllRacingRelatedPanel();
}

}  // namespace gameplay
