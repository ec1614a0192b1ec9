/*
 * Filters the vehicle table into the list that is shown and keeps track of the selected car.
 * Building a list ends with selecting its first car, which also refreshes the panel. Ownership is
 * read from the player record at each call, not stored here, and what the race admits depends on
 * the event selected at that moment.
 */
#include "gameplay/race/vehicles/VehicleListModel.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "records/OrderedMap.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

namespace {

// A type other than Garage and AutoShow is treated as the choice of a car for the selected race
// event.
bool BelongsInList(const records::VehicleConfig& car, VehicleListType type) {
  if (type == VehicleListType::Garage) return VehicleListModel::HasOwnVehicle(car.id());
  return type == VehicleListType::AutoShow || VehicleListModel::IsVehicleAvailableForCurrentRaceEvent(car);
}

bool IsRequiredByEvent(const records::VehicleConfig& car) {
  const records::RaceEventConfig* event = RaceEventModel::Instance().CurrentSelectedRaceEventConfig;
  if (!event) return false;
  // A named car takes precedence, and the event's class is then not looked at.
  if (event->specificvehicleid() != 0) return car.id() == event->specificvehicleid();
  return car.vehicleclass() == event->vehicleclass();
}

}  // namespace

void VehicleListModel::SetListType(VehicleListType type, bool needSpecificVehicleClassForCurrentRaceEvent) {
  CurrentListType = type;
  AllConfigList.clear();
  for (const Car& car : framework::VehicleConfigModel::Instance().List())
    if (BelongsInList(car, type) && (!needSpecificVehicleClassForCurrentRaceEvent || IsRequiredByEvent(car)))
      AllConfigList.push_back(&car);
  // Leaves before front(), which is undefined on an empty vector. No refresh message is sent in
  // this case.
  if (AllConfigList.empty()) return framework::LogUtils::Warning("no car for the list type", type);
  SelectVehicle(*AllConfigList.front());
}

void VehicleListModel::SelectVehicle(const Car& car) {
  framework::LogUtils::Info("vehicle", car.id());
  // The selection keeps a pointer to the car passed in, so that has to be a row that lives on, not
  // a temporary copy.
  CurrentVehicleConfig = &car;
  framework::Send(framework::PanelMessageID::VehicleListPanel_Refresh);
}

const records::VehicleInfo* VehicleListModel::GetVehicleInfo(int vehicleID) {
  const auto* entry = records::Find(CurrentPlayer().playervehicledata().ownedvehicleinfomap().infomap(), vehicleID);
  return entry ? &entry->value() : nullptr;
}

std::vector<const records::VehicleConfig*> VehicleListModel::GetPlayerOwnedVehicleConfigList() {
  std::vector<const Car*> owned;
  // Goes through the table rather than the player's map, so the result is in table order and an
  // owned id without a row is left out.
  for (const Car& car : framework::VehicleConfigModel::Instance().List())
    if (HasOwnVehicle(car.id())) owned.push_back(&car);
  return owned;
}

bool VehicleListModel::IsVehicleAvailableForCurrentRaceEvent(const Car& car) {
  const records::RaceEventConfig* event = RaceEventModel::Instance().CurrentSelectedRaceEventConfig;
  if (!event) return false;
  if (event->specificvehicleid() != 0) return car.id() == event->specificvehicleid();
  // Class 0 admits every owned car. An event of class 2 admits an owned car of class 2 but not one
  // of class 3.
  return HasOwnVehicle(car.id()) && (event->vehicleclass() == 0 || event->vehicleclass() == car.vehicleclass());
}

bool VehicleListModel::IsVehicleUnlocked(const Car& car) {
  // Reaching the level is enough: a car with unlock level 5 is open at level 5.
  return tables::LevelOf(framework::ConfigTables(), CurrentPlayer()) >= car.unlocklevel();
}

engine::Asset<engine::Sprite> VehicleListModel::GetVehiclePreviewSprite(const Car& car) {
  // The car name is part of the asset path, so renaming a car in the table requires renaming its
  // sprite too.
  return framework::ResourcesManager::Instance().LoadSprite("Sprites/VehiclePreview/" + car.carname());
}

std::string VehicleListModel::GetPerformanceInfoTitle(PerformanceInfoType type) {
  switch (type) {
    case PerformanceInfoType::TopSpeed: return "TOP SPEED";
    case PerformanceInfoType::Acceleration: return "Acceleration";
    case PerformanceInfoType::Brake: return "Brake";
    case PerformanceInfoType::Handle: return "Handle";
  }
  // Reached only with a value outside the enumeration.
  return "";
}

const records::VehicleConfig* VehicleListModel::GetVehicleConfigByPrefabName(std::string name) {
  constexpr std::string_view kAIPrefix = "QVAI_";
  // The search goes on from the same place because erasing moves the rest of the name there:
  // "QVAI_QVAI_Car" becomes "Car". The name is a copy, so the caller's string keeps its prefix.
  for (size_t at = name.find(kAIPrefix); at != std::string::npos; at = name.find(kAIPrefix, at))
    name.erase(at, kAIPrefix.size());
  for (const Car& car : framework::VehicleConfigModel::Instance().List())
    if (car.prefabname() == name) return &car;
  framework::LogUtils::Error("no vehicle has the prefab name", name);
  return nullptr;
}

}  // namespace gameplay
