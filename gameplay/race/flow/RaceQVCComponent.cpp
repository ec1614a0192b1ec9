/*
 * Sets up the simulation for the chosen event and later adjusts how the player's car is driven.
 * The level map is copied into the world, its path, race control and canvas are looked up, the
 * rules are set, and race control spawns the cars from its vehicle list. One slot number links the
 * chosen field, that list, the spawned cars, their names and Players. Whatever is missing on the
 * way throws a SetUpError, which ends in AbortRace. From the start of the race on, settings and
 * the finish change the racing line, the gearbox and the share of the AI driver.
 */
#include "gameplay/race/flow/RaceQVCComponent.hpp"

#include <limits>

#include "engine/objects/Templates.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/flow/LevelMapCache.hpp"
#include "gameplay/race/flow/RaceMiniMapComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/race/flow/VehicleValues.hpp"
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"
#include "tables/Rules.hpp"
#include "vehicle_sim/controller/KitAssets.hpp"
#include "vehicle_view/race/Signs.hpp"

namespace gameplay {

namespace {

using engine::Search;
using records::VehicleConfig;

constexpr float kDrivingAssist = 0.3f;  // the AI driver's weight in the blend with the player's inputs

/// Missing content or rows; ends the set-up.
struct SetUpError : std::runtime_error {
  using runtime_error::runtime_error;
};

// For code that runs inside the try block of OnSceneLoadFinish; nothing else here catches the
// SetUpError. `what` completes the sentence that AbortRace gets, as in "There is no path".
template <class T>
T& Require(T* found, std::string_view what) {
  if (!found) throw SetUpError("There is no " + std::string(what));
  return *found;
}

/// Valid until the next scene change. ResourcesManager would keep every car that has ever raced.
engine::Object& LoadPrefab(const std::string& path) {
  return Require(framework::GameWorld().Get<engine::Resources>().Load<engine::Template>(path).get(), path).Root();
}

/// The player's car, then the opponents: random cars of the event's class.
std::vector<const VehicleConfig*> ChooseField(const records::RaceEventConfig& event) {
  // Class 0 admits every car. Opponents are drawn from this list without removing them, so one
  // model may appear several times, and the player's model too.
  std::vector<const VehicleConfig*> candidates;
  for (const VehicleConfig& car : framework::VehicleConfigModel::Instance().List())
    if (event.vehicleclass() == 0 || car.vehicleclass() == event.vehicleclass()) candidates.push_back(&car);
  // Without opponents an empty list does no harm, because nothing is drawn from it.
  if (candidates.empty() && event.aicount() > 0) throw SetUpError("There is no car of the event's class");

  std::vector field{&Require(RaceSceneModel::Instance().CurrentDrivingVehicleConfig, "car chosen")};
  for (int i = 0; i < event.aicount(); ++i) {
    const int drawn = framework::GameWorld().raceRandom.Range(0, static_cast<int>(candidates.size()));
    field.push_back(candidates[static_cast<size_t>(drawn)]);
  }
  // The order has to be final here, since SpawnField uses the position in this vector as the slot.
  SortGrid(field);
  return field;
}

/// The car as the player built it in the garage.
vehicle_sim::RaceValues PlayerVehicleValues(const VehicleConfig& car,
                                            const records::VehiclePerformanceConfig& performance,
                                            engine::Object& prefab) {
  vehicle_sim::RaceValues values = VehicleValues(performance, VehicleUpgradeModel::GetInUseConfigs(car.id()));
  const VehicleQVCDefaultInfo defaults(
      car, Require(prefab.Get<vehicle_sim::QVC_Main>(), "controller in " + car.prefabname()));
  // Replaces the axle values from VehicleValues with the player's own stance. Opponents keep those
  // of VehicleValues.
  values.front = defaults.PlayerStance(vehicle_sim::AxlePosition::Front);
  values.rear = defaults.PlayerStance(vehicle_sim::AxlePosition::Rear);
  return values;
}

/// What the car and its camera read by themselves: in every race the keys for looking around, with --drive also the
/// developers' ones, as for lights. RaceCommand has the others.
std::shared_ptr<const vehicle_sim::QVC_Resources> KeysOfCarAndCamera(bool withDeveloperKeys) {
  using Keys = vehicle_sim::KeyboardKeys;
  // The first group of keys is cleared in either mode, the second only without the developers'
  // keys. Keys named in neither group keep their defaults.
  auto settings = std::make_shared<vehicle_sim::QVC_Resources>();
  for (std::string Keys::*key :
       {&Keys::ResetVehicle, &Keys::ChangeVehicleCameraUp, &Keys::ShiftGearUp, &Keys::ShiftGearDown})
    (settings->kb.*key).clear();
  if (withDeveloperKeys) return settings;
  for (std::string Keys::*key :
       {&Keys::StartStopEngine, &Keys::BeamLights, &Keys::HighBeamLights, &Keys::HazardIndicator,
        &Keys::LeftBlinkersIndicator, &Keys::RightBlinkersIndicator, &Keys::ToggleAutomaticGear, &Keys::DetachTrailer,
        &Keys::ChangeVehicleCameraDn, &Keys::ChangeVehicleCameraAngle})
    (settings->kb.*key).clear();
  return settings;
}

/// For race control's rules and for one driver's settings, which name these alike.
template <class Settings>
void SetAssist(Settings& settings, bool isAIDrive) {
  settings.maximumPilotThrottleAI = isAIDrive;
  settings.maximumPilotSteeringAI = isAIDrive;
  // A weight of 1 leaves the driving wholly to the AI driver; 0.3 leaves the larger part to the
  // player.
  settings.steeringDrivingLevelHelp = isAIDrive ? 1 : kDrivingAssist;
  settings.throttleBrakeDrivingLevelHelp = isAIDrive ? 1 : kDrivingAssist;
}

}  // namespace

// Each step needs the one before: the event names the track, the track its prefab, and the copy is
// what RaceQVCComponent searches. The catch also covers everything that OnLevelMapLoaded calls,
// down to the spawning. CurrentLevelMap is set before that call, so after a failure there it
// refers to a track that is only partly set up.
void RaceLevelMapComponent::OnSceneLoadFinish() {
  try {
    const auto& event = Require(RaceSceneModel::Instance().CurrentRaceEventConfig, "event chosen");
    const auto& track = Require(framework::LevelMapConfigModel::Instance().GetConfigByID(event.levelmapid()),
                                "level map " + std::to_string(event.levelmapid()));
    engine::Template& prefab = Require(LevelMapCache::Instance().Get(track), "track " + track.prefabname());
    CurrentLevelMap = framework::GameWorld().Copy(prefab.Root());
    RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->OnLevelMapLoaded(*CurrentLevelMap);
  } catch (const SetUpError& error) {
    RaceSceneSystem::Instance().AbortRace(error.what());
  }
}

// The references and rules come first, because SpawnField fills race control's list, links each
// entry to the path and starts the game. The finish line is placed by race control's object and so
// needs it too.
void RaceQVCComponent::OnLevelMapLoaded(engine::Object& levelMap) {
  const vehicle_sim::KitAssets kit(framework::GameWorld().Get<engine::Resources>());
  if (!kit.missing.empty()) throw SetUpError("There is no " + kit.missing.front());
  using namespace vehicle_sim;
  QVAIWaypointManager = Require(levelMap.Find<QVAI_WaypointManager>(Search::Children, true), "path");
  QVAISceneManager = Require(levelMap.Find<QVAI_SceneManager>(Search::Children, true), "race control");
  QVCCanvasSceneManager = Require(levelMap.Find<QVC_CanvasSceneManager>(Search::Children, true), "race canvas");

  const RaceSceneModel& race = RaceSceneModel::Instance();
  QVCCanvasSceneManager->qvc_controller = QVC_Controller::Keyboard;
  QVCCanvasSceneManager->settings = KeysOfCarAndCamera(race.IsOffline);
  QVAISceneManager->enableChangeVehicleKeys = false;
  // SpawnField matches spawnedVehicles[slot] with field[slot]; in a shuffled order, cars would get
  // the names and data of others.
  QVAISceneManager->shuffleVehiclePositions = false;
  QVAISceneManager->tvCameraActive = false;

  QVAI_Resources& rules = QVAISceneManager->Rules();
  // Free drive has no finish: its lap count is the largest int, which no drive reaches.
  rules.lapNumber = race.IsFreeDrive ? std::numeric_limits<int>::max() : race.CurrentRaceEventConfig->lapcount();
  rules.rankingActive = false;
  rules.showInfoStripOnVehicles = true;
  rules.showHelpArrows = SettingModel::Instance().Config.EnableRacingLine;
  rules.tvCameraActive = false;
  SetAssist(rules, false);
  SpawnField(*race.CurrentRaceEventConfig);
  // Race control stands on the line, in the middle of the road; the racing line may not.
  FinishLine = framework::MakeEntity<FinishLineTriggerObject>(QVAISceneManager->GetObject());
}

// Works in two passes, because the cars exist only after StartGame: the first describes every slot
// to race control, the second gives each spawned car its player data, name and marker. With an
// aicount of 3 the slots are 0 to 3, and slot 0 is the player's.
void RaceQVCComponent::SpawnField(const records::RaceEventConfig& event) {
  const std::vector<const VehicleConfig*> field = ChooseField(event);
  // Drops any entries that came with the level map; otherwise the list's indices would no longer
  // be the slots.
  QVAISceneManager->vehicleList.clear();
  for (size_t slot = 0; slot < field.size(); ++slot) AddQVAIVehicleSettings(*field[slot], slot > 0);
  // Only the first opponent gets this share, and it depends on the chapter. In a field of one
  // there is no such entry.
  if (field.size() > 1) QVAISceneManager->vehicleList[1].matchedPartsShare = MatchedPartsShare(event.chapterid());
  if (!QVAISceneManager->StartGame()) throw SetUpError("The cars can't be spawned");

  std::vector<std::string> names =
      tables::DrawNickNames(framework::ConfigTables(), static_cast<int>(field.size()), framework::GameWorld().random);
  // A name was drawn for the player's slot as well; it stays when no player data is loaded.
  if (PlayerDataModel::Instance().Data()) names[0] = CurrentPlayer().basicdata().nickname();
  for (size_t slot = 0; slot < field.size(); ++slot) {
    RaceScenePlayer& player = QVAISceneManager->spawnedVehicles[slot]->Add<RaceScenePlayer>();
    player.Init(static_cast<int>(slot), *field[slot], names[slot]);
    Players.emplace_back(player);
    // Called in slot order, so the player's marker has index 0 and the opponents' follow.
    RaceSceneSystem::Instance().GetComponent<RaceMiniMapComponent>()->CreateMiniMapIndicator(player.GetObject(),
                                                                                             player.IsPlayer);
  }
}

// Appends one entry, so calls have to come in slot order. The player's car differs from the others
// in two points: its race values include the garage stance, and it has no magnetic force.
void RaceQVCComponent::AddQVAIVehicleSettings(const VehicleConfig& car, bool isAI) {
  const auto& performance = Require(framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(car.id()),
                                    "performance row for " + car.prefabname());
  engine::Object& prefab = LoadPrefab(framework::PrefabPathConst::OfAIVehicle(car.prefabname()));

  vehicle_sim::QVAI_VehicleSettings& entry = QVAISceneManager->vehicleList.emplace_back();
  // Fills the entry with defaults before the fields below are set, so that it can't overwrite
  // them. The info strip's position is then worked out from the value the entry already has.
  entry.DefaultSettingsValues(performance.maxspeed());
  entry.vehiclePrefab =
      Require(prefab.Find<vehicle_sim::QVAI_Main>(Search::Children, true), "driver in " + prefab.name);
  entry.qvaiWaypointManager = QVAIWaypointManager;
  entry.raceValues = isAI ? VehicleValues(performance, VehicleUpgradeModel::GetInUseConfigs(car.id()))
                          : PlayerVehicleValues(car, performance, prefab);
  entry.infoStripLocalPosition = vehicle_view::QVAI_InfoStrip::ClearOf(prefab, entry.infoStripLocalPosition);
  entry.showLedDisplay = true;
  entry.useMagneticForce = isAI;
}

// The first call applies the present settings at once; the listener then only has to handle
// changes made during the race.
void RaceQVCComponent::OnRaceStart() {
  SetSelfVehicleAIControl(false);
  framework::Listen<&RaceQVCComponent::RefreshDrivingAids>(framework::CoreMessageID::SettingChanged, this);
}

void RaceQVCComponent::RefreshDrivingAids(const framework::MessageParams&) {
  vehicle_sim::QVAI_Main* driver = RaceSceneModel::Instance().PlayerQVAIMain.Get();
  // Goes to the driver's own settings: the rules got their value in OnLevelMapLoaded and aren't
  // touched again by a change.
  if (driver) driver->qvaiCore.qvaiVS.showHelpArrows = SettingModel::Instance().Config.EnableRacingLine;
  FitGearbox();
}

/// Only when the setting has changed: while driving, the player may have switched over by a button.
void RaceQVCComponent::FitGearbox() {
  vehicle_sim::QVC_Main* car = RaceSceneModel::Instance().PlayerQVCMain.Get();
  const bool isAutomatic = SettingModel::Instance().Config.AutomaticGearShift;
  // Empty before the first call, which equals neither true nor false, so the first call with a car
  // goes through. Later, say the setting is automatic and the player has switched to manual by
  // button: a change of another setting finds true == true and leaves the gearbox manual.
  if (!car || fittedAutomaticGears_ == isAutomatic) return;
  fittedAutomaticGears_ = isAutomatic;
  // The car offers a toggle, not a setter, so it is called only when the mode differs; otherwise
  // it would switch to the wrong one.
  if (car->qvcVS.automaticGear != isAutomatic) car->ToggleAutomaticGear();
  if (!isAutomatic && car->currentGear == 0) car->GearShiftUp();  // on the grid the gas is enough to start
  framework::Send(framework::ModuleMessageID::AutoGearStateChanged);
}

// Called at the start with false and at the player's finish with true. Does nothing until the
// player's driver and race control exist.
void RaceQVCComponent::SetSelfVehicleAIControl(bool isAIDrive) {
  vehicle_sim::QVAI_Main* driver = RaceSceneModel::Instance().PlayerQVAIMain.Get();
  if (!driver || !QVAISceneManager) return;
  RefreshDrivingAids();
  // Stays on even when the player drives, since the driving assist is a share of the AI driver's
  // inputs. SetAssist alone decides how large that share is.
  driver->qvaiCore.qvaiVS.activeAIControl = true;
  SetAssist(driver->qvaiCore.qvaiVS, isAIDrive);
  // The rules get the same values as the driver, so that the two don't disagree about who drives.
  SetAssist(QVAISceneManager->Rules(), isAIDrive);
}

// Takes the lap length from the number of waypoints, which stand kSpacing apart. With a lap of
// 4000 m and 3 laps, 6000 m driven give 0.5. Without a driver or race control it is 0.
float RaceQVCComponent::RaceProgress() const {
  const vehicle_sim::QVAI_Main* driver = RaceSceneModel::Instance().PlayerQVAIMain.Get();
  if (!driver || !QVAISceneManager) return 0;
  const auto waypointCount = static_cast<float>(driver->RaceTrack().qvaiWaypointSpeed.size());
  const float lapLength = waypointCount * vehicle_sim::QVAI_WaypointInstance::kSpacing;
  return QVAISceneManager->GetTotalMeters(*driver) / (lapLength * static_cast<float>(driver->Settings().lapNumber));
}

}  // namespace gameplay
