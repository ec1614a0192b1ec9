#pragma once
#include <map>

#include "framework/registry/Feature.hpp"
#include "gameplay/race/vehicles/VehicleQVCDefaultInfo.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

/// Camber, ride height and rim size. Each is stored per axle as a progress from -0.5 to 0.5: the offset from the car's
/// own setting, as a fraction of the range in the table. Unsaved values are kept here, saved ones in the player record.
class VehicleCustomModel : public framework::ModelSingleton<VehicleCustomModel> {
 public:
  using Car = records::VehicleConfig;
  using Type = records::VehicleCustomType;

  void AddListener() override;

  static const records::VehicleCustomConfig* GetVehicleCustomConfig(Type type, const Car& car);
  float GetCurrentProgress(Type type, const Car& car, bool isRear) const;  ///< unsaved, else saved, else 0
  float GetActualValue(const Car& car, Type type, float startValue, bool isRear) const;

  void SetCustomType(Type type) { CurrentCustomType = type; }
  void ChangeCustomValue(Type type, float newProgress, bool isRear);  ///< the car in the garage follows
  bool IsChanged() const { return !unsaved_.empty(); }
  void ResetChange();
  void SaveCurrentCustomValue();  ///< both axles of the selected car

  Type CurrentCustomType{};  ///< edited last

 private:
  void OnPlayerDataReplaced();

  std::map<std::pair<Type, bool>, float> unsaved_;  ///< by type and whether it is the rear axle
};

}  // namespace gameplay
