#pragma once
#include <string>
#include <vector>

#include "engine/ui/elements/Sprite.hpp"
#include "framework/registry/Feature.hpp"
#include "records/PBData.pb.h"
#include "records/Tables.pb.h"

namespace gameplay {

enum class VehicleListType {
  Garage = 0,    ///< the player's own cars
  AutoShow,      ///< all cars, for sale
  SelectVehicle  ///< those that the selected race event admits
};

enum class PerformanceInfoType { TopSpeed = 0, Acceleration, Brake, Handle };
inline constexpr PerformanceInfoType kPerformanceInfoTypes[] = {
    PerformanceInfoType::TopSpeed, PerformanceInfoType::Acceleration, PerformanceInfoType::Brake,
    PerformanceInfoType::Handle};

/// The cars that the garage lists and the selected one, which outlives the garage and is the one that races.
class VehicleListModel : public framework::ModelSingleton<VehicleListModel> {
 public:
  using Car = records::VehicleConfig;

  /// Rebuilds the list and selects its first car. An empty list keeps the selection.
  void SetListType(VehicleListType type, bool needSpecificVehicleClassForCurrentRaceEvent = false);
  void SelectVehicle(const Car& car);

  /// The player's record of a car; null if it isn't owned. Valid until the next answer of the server.
  static const records::VehicleInfo* GetVehicleInfo(int vehicleID);
  static bool HasOwnVehicle(int vehicleID) { return GetVehicleInfo(vehicleID) != nullptr; }
  static std::vector<const Car*> GetPlayerOwnedVehicleConfigList();
  /// An event that names a car admits only that one, owned or not: a test drive.
  static bool IsVehicleAvailableForCurrentRaceEvent(const Car& car);
  static bool IsVehicleUnlocked(const Car& car);

  static engine::Asset<engine::Sprite> GetVehiclePreviewSprite(const Car& car);
  static std::string GetPerformanceInfoTitle(PerformanceInfoType type);

  VehicleListType CurrentListType = VehicleListType::Garage;
  std::vector<const Car*> AllConfigList;  ///< in table order
  const Car* CurrentVehicleConfig = nullptr;

  // The game doesn't use this yet.
  static const Car* GetVehicleConfigByPrefabName(std::string name);  ///< ignores "QVAI_"
};

}  // namespace gameplay
