#pragma once
#include <map>
#include <thread>

#include "engine/objects/Templates.hpp"
#include "gameplay/garage/scene/GarageSceneSystem.hpp"
#include "gameplay/race/vehicles/VehicleQVCDefaultInfo.hpp"

namespace gameplay {

class GarageCameraComponent : public IGarageSceneComponent {
 public:
  void SetView(const GarageView& view) override;
};

/// Shows the selected car. Each model is instantiated once per visit, and afterwards only hidden and shown.
class GarageVehicleComponent : public IGarageSceneComponent {
 public:
  ~GarageVehicleComponent() override;

  void InitEntity() override;
  void RefreshEntity() override;
  void UpdateForVehicleCustom(records::VehicleCustomType type) override;
  void UpdateForLicensePlate() override;
  void RefreshForPainting() override;

 private:
  void LoadVehicle(const records::VehicleConfig& car);
  void ActiveVehicle(const VehicleQVCDefaultInfo& vehicle);
  const VehicleQVCDefaultInfo* CustomisableVehicle() const;

  std::map<int, VehicleQVCDefaultInfo> loadedVehicles_;  ///< by vehicle ID
  const VehicleQVCDefaultInfo* shown_ = nullptr;
  std::vector<engine::Asset<engine::Template>> prefetched_;  ///< only the thread below touches it
  std::jthread prefetcher_;
};

}  // namespace gameplay
