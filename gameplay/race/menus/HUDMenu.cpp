/*
 * Handles the in-race menu buttons and the commands that do the same work from the controls. The
 * view command shares OnSwitchCameraClick with its button, and the reset command goes through the
 * panel when there is one. Which buttons are visible is settled in RefreshPanel, which the module
 * also ties to the messages for a changed gear mode and a newly set car.
 */
#include "gameplay/race/menus/HUDMenu.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/controls/VehicleControlsModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

namespace {

void OnReleaseManualGearClick() {
  vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  // Only leaves manual shifting, never enters it, as the button is shown just for that. The
  // message goes out in any case and refreshes the button.
  if (car && !car->qvcVS.automaticGear) car->ToggleAutomaticGear();
  framework::Send(framework::ModuleMessageID::AutoGearStateChanged);
}

/// Passes over the views that aren't for driving. Only the race options offer them.
void OnSwitchCameraClick() {
  RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.PlayerQVCCamera) return;
  QVS_Camera& camera = *race.PlayerQVCCamera;
  const auto isSkipped = [&] { return !camera.GetTVCameraActive() && !IsForDriving(camera.currentCameraType); };
  camera.ChangeCamera(1);
  // One step is done already, so with 6 views at most 5 more follow; the count ends the search
  // even if no view is for driving.
  for (int left = camera.GetTotalVehicleCameraNumber(); left > 1 && isSkipped(); --left) camera.ChangeCamera(1);
  race.SaveCameraType();
}

}  // namespace

void HUDMenuModule::AddListener() {
  framework::Listen<&HUDMenuModule::RefreshPanel>(framework::ModuleMessageID::AutoGearStateChanged, this);
  framework::Listen<&HUDMenuModule::RefreshPanel>(framework::ModuleMessageID::PlayerVehicleSetFinish, this);
}

void HUDMenuModule::Update(float deltaTime) {
  PanelModule::Update(deltaTime);
  const VehicleControlsModel& controls = VehicleControlsModel::Instance();
  if (controls.WasGiven(RaceCommand::ChangeView)) OnSwitchCameraClick();
  if (!controls.WasGiven(RaceCommand::ResetVehicle)) return;
  vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  // Going through the panel gives the command the same 3-second cool-down as the button.
  if (HasPanel())
    panel->OnResetVehicleClick();
  else if (car)  // the player has hidden the HUD
    car->ResetVehicleFromUser();
}

void HUDMenuPanel::Awake() {
  OnClick(racePauseButton, [] { RaceSceneSystem::Instance().OnPauseClick(); });
  OnClick(releaseManualGearButton, OnReleaseManualGearClick);
  OnClick(switchCameraButton, OnSwitchCameraClick);
  OnClick(dashboardButton, [] { framework::Send(framework::PanelMessageID::DashboardPanel_Open); });
  OnClick(resetVehicleButton, [this] { OnResetVehicleClick(); });
  resetVehicleFillImage->fillAmount = 0;
}

void HUDMenuPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const RaceSceneModel& race = RaceSceneModel::Instance();
  releaseManualGearButton->GetObject().SetActive(race.PlayerQVCMain && !race.PlayerQVCMain->qvcVS.automaticGear);
  // Free drive decides only about the button; the view command in Update works without it.
  switchCameraButton->GetObject().SetActive(race.IsFreeDrive);
}

void HUDMenuPanel::OnResetVehicleClick() {
  constexpr float kCooldown = 3;  // s
  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (race.CurrentState != RaceSceneState::Racing || isCoolingDown_ || !race.PlayerQVCMain) return;
  isCoolingDown_ = true;
  race.PlayerQVCMain->ResetVehicleFromUser();
  resetVehicleFillImage->fillAmount = 1;
  // One animation empties the gauge and then lifts the lock, so the button works again when the
  // gauge is empty.
  Play(engine::Change<&engine::Image::fillAmount>(*resetVehicleFillImage, 0, kCooldown)
           .Then([this] { isCoolingDown_ = false; })
           .InGameTime());
}

}  // namespace gameplay
