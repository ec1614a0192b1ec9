#pragma once
#include <string>
#include <vector>

#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

inline constexpr records::UpgradeType kUpgradeTypes[] = {records::UpgradeType::Engine,
                                                         records::UpgradeType::Transmission,
                                                         records::UpgradeType::BrakeSystem, records::UpgradeType::NOS};

/// Maps a value linearly to a score, 0 at `worst` and 10 at `best`, without clamping. `best` may be the lower one.
struct ScoreScale {
  float worst;
  float best;

  float Score(float value) const { return (value - worst) / (best - worst) * 10; }
  /// The score of `value`, followed by its gain or loss against `stock` in colour if there is one: "7.5 +1.5".
  std::string Text(float stock, float value) const;
};

std::string ColoredByGain(const std::string& text, float gain);  ///< rich text: green above 0, otherwise red

/// The parts of each car, which of them are owned and installed, the selection of the upgrade screens, and the ratings
/// that follow from the parts.
class VehicleUpgradeModel : public framework::ModelSingleton<VehicleUpgradeModel> {
 public:
  using Car = records::VehicleConfig;
  using Part = records::VehicleUpgradeConfig;

  void SetUpgradeVehicleConfig(const Car* car) { CurrentUpgradeVehicleConfig = car; }
  void SetUpgradeType(records::UpgradeType type);  ///< lists the car's parts of this kind and selects the installed one
  void SelectUpgradeConfig(const Part& part);
  void InstallCurrentSelectedUpgrade();

  static const Part* GetStockConfigForVehicle(int vehicleID, records::UpgradeType type);
  /// The stock part if the car isn't owned, or if its record names none of its parts of this kind.
  static const Part* GetInUseConfigForVehicle(int vehicleID, records::UpgradeType type);
  static std::vector<const Part*> GetInUseConfigs(int vehicleID);  ///< one of each kind
  static bool IsUpgradeConfigInUse(const Part& part);
  static bool IsUpgradeConfigOwned(const Part& part);
  static engine::Asset<engine::Sprite> GetUpgradeDetailIconSprite(const Part& part);

  static constexpr float kMaxPerformanceScore = 250;  ///< of one kind
  static float GetPerformanceScore(const Car& car, PerformanceInfoType type, bool includeUpgraded);
  static float GetVehiclePerformanceScore(const Car& car, bool includeUpgraded);  ///< the sum of all four

  const Car* CurrentUpgradeVehicleConfig = nullptr;
  records::UpgradeType CurrentUpgradeType = records::UpgradeType::Engine;
  std::vector<const Part*> CurrentUpgradeTypeConfigList;  ///< in table order
  const Part* CurrentSelectedUpgradeConfig = nullptr;

  // The game doesn't use this yet.
  bool IsCurrentSelectedUpgradeConfigOwned() const;
};

}  // namespace gameplay
