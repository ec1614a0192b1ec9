/*
 * Moves a race through its states, from loading to the finish and back to the world, and tells the
 * race's components about the steps. EnterRaceScene clears away the previous race and then loads
 * the scene; the HUD and the components follow once it has loaded. A pause takes effect only while
 * racing, so an earlier wish for one is kept in a flag that Update checks. Pausing stops the
 * world's time, which is why DisposeScene sets the time scale back for every way out.
 */
#include "gameplay/race/flow/RaceSceneSystem.hpp"

#include "engine/input/Input.hpp"
#include "engine/render/Display.hpp"
#include "framework/FatalError.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"
#include "gameplay/base/popup_queue/PopupPanelManager.hpp"
#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"
#include "gameplay/race/flow/LevelMapCache.hpp"
#include "gameplay/race/flow/RaceCameraComponent.hpp"
#include "gameplay/race/flow/RaceMiniMapComponent.hpp"
#include "gameplay/race/flow/RacePreloadComponent.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "platform/PlatformBridgeManager.hpp"

namespace gameplay {

namespace {

using framework::PanelMessageID;

// Leaves out the lap panel, which RaceStart and OpenAllRacingRelatedPanel add unless this is a
// free drive.
void OpenDrivingHUD() {
  for (const std::string_view open :
       {PanelMessageID::HUDMapPanel_Open, PanelMessageID::HUDMenuPanel_Open, PanelMessageID::HUDSpeedometerPanel_Open,
        PanelMessageID::VehicleControlsPanel_Open})
    framework::Send(open);
}

// The first in table order, or null when the table has no story event; EnterRaceScene then has no
// map to prefetch.
const records::RaceEventConfig* FirstStoryEvent() {
  for (const records::RaceEventConfig& event : framework::RaceEventConfigModel::Instance().List())
    if (static_cast<records::RaceEventType>(event.raceeventtype()) == records::RaceEventType::StoryMode) return &event;
  return nullptr;
}

}  // namespace

// ---- entering and leaving ----

void RaceSceneSystem::EnterRaceScene(records::SceneID scene, bool isFreeDrive) {
  // Ends whatever race came before, so its components, car and time scale are dealt with before
  // the state becomes Loading.
  DisposeScene();
  // A pause asked for in the last race must not stop this one. isUnattended_ is left alone, since
  // the game may still be in the background.
  isPauseWanted_ = false;
  framework::AudioManager::Instance().StopMusic(true);
  RaceSceneModel& race = RaceSceneModel::Instance();
  race.ChangeState(RaceSceneState::Loading);
  framework::PanelManager::Instance().CloseAllOpenedPanel();
  LoadingManager::Instance().ShowLoading(LoadingType::RaceSceneLoading);
  race.Flush();
  // Set after Flush, so that preparing the model for a new race can't undo it.
  race.SetIsFreeDrive(isFreeDrive);
  // A free drive may come without an event. The first story event then stands in, and its
  // levelmapid decides which map is prefetched.
  if (isFreeDrive && !race.CurrentRaceEventConfig) race.SetRaceEventConfig(FirstStoryEvent());
  if (const records::RaceEventConfig* event = race.CurrentRaceEventConfig)
    if (const auto* track = framework::LevelMapConfigModel::Instance().GetConfigByID(event->levelmapid()))
      LevelMapCache::Instance().Prefetch(*track);
  framework::AppSceneManager::Instance().EnterScene(scene, [this] { OnRaceSceneLoadFinish(); });
}

// Runs when the track's scene has loaded. The player gets control of the car here, but the state
// isn't changed: RaceStart is what sets Racing.
void RaceSceneSystem::OnRaceSceneLoadFinish() {
  constexpr float kLoadingScreenDelay = 0.5f;  // s
  OpenDrivingHUD();
  LoadingManager::Instance().CloseLoading(kLoadingScreenDelay);
  CreateComponents<RaceCameraComponent, RaceMiniMapComponent, RaceLevelMapComponent, RaceQVCComponent,
                   RacePreloadComponent>();
  RaceSceneModel::Instance().SetEnableVehicleControl(true);
  framework::CameraManager::Instance().SetAudioListenerActive(false);  // the race camera has its own
}

// Offline there is no menu to go back to, so the reason is shown as a fatal error. Otherwise the
// reason goes to the log and the player sees a general warning.
void RaceSceneSystem::AbortRace(const std::string& reason) {
  if (RaceSceneModel::Instance().IsOffline) return framework::ShowFatalError(reason);
  engine::LogError("the race can't start: " + reason);
  CloseAllRacingRelatedPanel();
  // Leaving closes all panels, so it waits until the warning has been read.
  framework::PopupMessageManager::Instance().ShowWarning("Error", "This race can't be started.",
                                                         [this] { ExitRaceScene(); });
}

// Runs before a race as well as after one, so it has to work when no race is in progress.
// NotInScene is set first, so that an ExitRaceScene or SelfFinishRace arriving during the teardown
// returns at once. The components are dropped while the player's car still exists.
void RaceSceneSystem::DisposeScene() {
  RaceSceneModel& race = RaceSceneModel::Instance();
  race.ChangeState(RaceSceneState::NotInScene);
  race.SetEnableVehicleControl(false);
  framework::GameWorld().timeScale = 1;  // it may have been paused
  DropComponents();
  race.DestroyPlayerVehicle();
}

void RaceSceneSystem::ExitRaceScene() {
  // A second call finds NotInScene and does nothing, so two ways out at once can't load the world
  // twice.
  if (RaceSceneModel::Instance().CurrentState == RaceSceneState::NotInScene) return;
  if (RaceSceneModel::Instance().IsOffline) return platform::PlatformBridgeManager::Instance().QuitApplication();
  DisposeScene();
  // Cleared here and not in DisposeScene, so the maps are kept when one race leads straight into
  // another.
  LevelMapCache::Instance().Clear();
  GamePlaySceneSystem::Instance().EnterGamePlayScene(
      true, [] { PopupPanelManager::Instance().StartPopupPanels(records::PopupPanelStage::RaceEndPopup); });
}

// ---- the race's events ----

void RaceSceneSystem::AddListener() {
  SceneSystem::AddListener();
  framework::Listen<&RaceSceneSystem::OnApplicationPause>(framework::CoreMessageID::ApplicationPause, this);
  framework::Listen<&RaceSceneSystem::OnApplicationResume>(framework::CoreMessageID::ApplicationResume, this);
}

/// A game in the background isn't drawn, so the race must not run on. The countdown does, and the race pauses as it
/// starts.
void RaceSceneSystem::OnApplicationPause() {
  // The flag is for a race that hasn't started yet. One that is running is paused by the call
  // below, without waiting for the next Update.
  isUnattended_ = true;
  PauseRacing();
}

/// The driver looks at the road, not for the pointer.
static void HidePointerOnTrack() {
  constexpr float kPointerTimeout = 2;  // s
  engine::World& world = framework::GameWorld();
  // A paused race has a time scale of 0, so it doesn't count as driving and the pointer's timeout
  // goes back to 0.
  const bool isDriving = framework::AppSceneManager::Instance().IsInRaceTrack() && world.timeScale > 0;
  if (auto* display = world.FindService<engine::Display>()) display->pointerTimeout = isDriving ? kPointerTimeout : 0;
}

void RaceSceneSystem::Update(float deltaTime) {
  SceneSystem::Update(deltaTime);
  // Comes before the early return, because the timeout must also be reset when the race is paused,
  // over or left.
  HidePointerOnTrack();
  if (RaceSceneModel::Instance().CurrentState != RaceSceneState::Racing) return;
  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  // Escape first leads back from a screen in front, which gets the key after this.
  const bool isPauseKey = input.WentDown(engine::Key::Escape) && !PhysicsDeviceInputManager::Instance().LeadsBack();
  // Either flag pauses the race on the first Update that finds it Racing. The keys count only in
  // the frame in which they go down, so one pressed during the countdown isn't remembered here.
  if (isUnattended_ || isPauseWanted_ || isPauseKey || input.WentDown(engine::Key::PadMenu)) PauseRacing();
}

void RaceSceneSystem::RaceReady() {
  RaceSceneModel::Instance().ChangeState(RaceSceneState::Ready);
  ForEachComponent(&IRaceSceneComponent::OnRaceReady);
}

void RaceSceneSystem::RaceStart() {
  RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.PlayerQVCMain) return;  // the race was left while the lights were on
  // Set before the components are told, so that their OnRaceStart already sees Racing.
  race.ChangeState(RaceSceneState::Racing);
  // A question that came while the race was loading, such as after a login elsewhere, covers the road.
  if (framework::PopupMessageManager::Instance().IsWindowOpen()) isPauseWanted_ = true;
  if (!race.IsFreeDrive) framework::Send(PanelMessageID::HUDLapInfoPanel_Open);
  ForEachComponent(&IRaceSceneComponent::OnRaceStart);
}

void RaceSceneSystem::OnPauseClick() {
  const RaceSceneState state = RaceSceneModel::Instance().CurrentState;
  // Before the start PauseRacing does nothing, so the click is kept for Update. A click during
  // Pause or RaceEnd is dropped.
  if (state == RaceSceneState::Loading || state == RaceSceneState::Ready) isPauseWanted_ = true;
  PauseRacing();
}

void RaceSceneSystem::PauseRacing() {
  if (RaceSceneModel::Instance().CurrentState != RaceSceneState::Racing) return;
  // Without this, Update would pause the race again right after it resumes.
  isPauseWanted_ = false;
  // Must come before the pause screen opens, because CloseAllRacingRelatedPanel closes
  // RacePausePanel too.
  RacePause();
  framework::Send(PanelMessageID::RacePausePanel_Open);
}

void RaceSceneSystem::RacePause() {
  RaceSceneModel::Instance().ChangeState(RaceSceneState::Pause);
  CloseAllRacingRelatedPanel();
  framework::GameWorld().timeScale = 0;
  ForEachComponent(&IRaceSceneComponent::OnRacePause);
}

void RaceSceneSystem::RaceResume() {
  // Only a paused race can resume, so a late call can't revive one that has ended or been left.
  if (RaceSceneModel::Instance().CurrentState != RaceSceneState::Pause) return;
  // Otherwise a race resumed by gamepad while the window is still in the background would be
  // paused again by the next Update.
  isUnattended_ = false;  // a gamepad needs no focus
  RaceSceneModel::Instance().ChangeState(RaceSceneState::Racing);
  framework::GameWorld().timeScale = 1;
  OpenAllRacingRelatedPanel();
  ForEachComponent(&IRaceSceneComponent::OnRaceResume);
}

void RaceSceneSystem::SelfFinishRace() {
  RaceSceneModel& race = RaceSceneModel::Instance();
  // A second finish, or one that comes after the race was left, is ignored, so the components get
  // OnSelfFinishRace at most once a race. The time scale isn't touched, so the world keeps running
  // after the finish.
  if (race.CurrentState == RaceSceneState::RaceEnd || race.CurrentState == RaceSceneState::NotInScene) return;
  race.ChangeState(RaceSceneState::RaceEnd);
  race.SetEnableVehicleControl(false);
  ForEachComponent(&IRaceSceneComponent::OnSelfFinishRace);
  CloseAllRacingRelatedPanel();
}

// ---- the HUD ----

void RaceSceneSystem::OpenAllRacingRelatedPanel() {
  OpenDrivingHUD();
  if (!RaceSceneModel::Instance().IsFreeDrive) framework::Send(PanelMessageID::HUDLapInfoPanel_Open);
}

// Sends the close messages whether or not the panels are open, so callers needn't know which of
// them are.
void RaceSceneSystem::CloseAllRacingRelatedPanel() {
  for (const std::string_view close : {PanelMessageID::HUDMapPanel_Close, PanelMessageID::HUDMenuPanel_Close,
                                       PanelMessageID::HUDSpeedometerPanel_Close, PanelMessageID::HUDLapInfoPanel_Close,
                                       PanelMessageID::VehicleControlsPanel_Close, PanelMessageID::RacePausePanel_Close,
                                       PanelMessageID::RaceReadyPanel_Close, PanelMessageID::DashboardPanel_Close,
                                       PanelMessageID::HUDHidingPanel_Close})
    framework::Send(close);
  // A notification's button may have opened these. The HUD would come back on top of them.
  for (const std::string_view close :
       {PanelMessageID::FriendPanel_Close, PanelMessageID::FriendRequestPanel_Close, PanelMessageID::MailPanel_Close})
    framework::Send(close);
}

}  // namespace gameplay
