#include "gameplay/menu/world/World.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/RandomUtils.hpp"
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

namespace {

using framework::PanelMessageID;
using records::RaceEventConfig;
using records::VehicleConfig;

template <class Row>
const Row* DrawOne(const std::vector<const Row*>& rows) {
  if (rows.empty()) return nullptr;
  return rows[static_cast<size_t>(framework::RandomUtils::RandomInt(0, static_cast<int>(rows.size())))];
}

const RaceEventConfig* GetRandomRaceEvent() {
  const int level = tables::LevelOf(framework::ConfigTables(), CurrentPlayer());
  std::vector<const RaceEventConfig*> unlocked;
  for (const RaceEventConfig& event : framework::RaceEventConfigModel::Instance().List()) {
    const bool isStory =
        static_cast<records::RaceEventType>(event.raceeventtype()) == records::RaceEventType::StoryMode;
    if (isStory && event.unlockstage() <= level) unlocked.push_back(&event);
  }
  return DrawOne(unlocked);
}

/// The player need not own it.
const VehicleConfig* GetRandomVehicleConfigForRaceEvent(const RaceEventConfig& event) {
  const auto& cars = framework::VehicleConfigModel::Instance();
  if (event.specificvehicleid() != 0) return cars.GetConfigByID(event.specificvehicleid());
  std::vector<const VehicleConfig*> eligible;
  for (const VehicleConfig& car : cars.List()) {
    const bool fitsClass = event.vehicleclass() == 0 || car.vehicleclass() == event.vehicleclass();
    if (fitsClass && VehicleListModel::IsVehicleUnlocked(car)) eligible.push_back(&car);
  }
  return DrawOne(eligible.empty() ? VehicleListModel::GetPlayerOwnedVehicleConfigList() : eligible);
}

void OnQuickRaceClick() {
  if (RaceManager::Instance().IsStarting()) return;  // a second draw would change the race that was asked for
  const RaceEventConfig* event = GetRandomRaceEvent();
  const VehicleConfig* car = event ? GetRandomVehicleConfigForRaceEvent(*event) : nullptr;
  if (!car) return framework::PopupMessageManager::Instance().ShowTip("No race is available right now");
  RaceEventModel::Instance().SelectRaceEvent(event);
  VehicleListModel::Instance().SelectVehicle(*car);
  RaceSceneModel& race = RaceSceneModel::Instance();
  race.SetIsQuickRace(true);
  race.SetRaceEventConfig(event);
  race.SetDrivingVehicleConfig(car);
  RaceManager::Instance().StartAndEnterRace();
}

void OpenRaceScreen(std::string_view open) {
  RaceSceneModel::Instance().SetIsQuickRace(false);
  framework::Send(open);
}

void OnStoryModeClick() {
  framework::Send(PanelMessageID::MainMenuPanel_Close);
  OpenRaceScreen(PanelMessageID::StoryRacePanel_Open);
}

void OnTestSceneClick() {
  if (RaceManager::Instance().IsStarting()) return;
  RaceSceneModel::Instance().SetIsQuickRace(false);
  RaceSceneModel::Instance().SetDrivingVehicleConfig(framework::VehicleConfigModel::Instance().FirstConfig());
  RaceSceneSystem::Instance().EnterRaceScene(records::SceneID::TestScene, true);
}

}  // namespace

void WorldPanel::Awake() {
  OnClick(quickRaceButton, OnQuickRaceClick);
  OnClick(storyRaceButton, OnStoryModeClick);
  OnClick(testSceneButton, OnTestSceneClick);
  OnClick(rivalsButton, [] { OpenRaceScreen(PanelMessageID::RivalsRacePanel_Open); });
  OnClick(curcuitRaceButton, [] { OpenRaceScreen(PanelMessageID::CurcuitRacePanel_Open); });
  OnClick(dragRaceButton, [] { OpenRaceScreen(PanelMessageID::DragRacePanel_Open); });
  storyRaceButton->GetObject().SetActive(
      ModuleEntryModel::Instance().IsModuleEntryOpen(records::ModuleEntryType::StoryRace));
}

}  // namespace gameplay
