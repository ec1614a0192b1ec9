#pragma once
#include "engine/physics/ContactListener.hpp"
#include "engine/render/MeshView.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// The dents in a car's body, while its settings have `enableVehicleDeformation`. Beside the QVC_Main.
class VehiclePanels : public engine::Component, public vehicle_sim::VehicleBodywork {
 public:
  FIELDS(VehiclePanels)

  bool isRepairing = false;  ///< until no dent is left

  bool InitVehicleMeshFilters() override;
  void RepairVehicle(float seconds) override;
  /// Pushes in what is near the contact's points; `impact` is in the car's own directions.
  void Deform(const engine::Contact& contact, const engine::Vec3& impact);

 private:
  struct Panel {
    engine::Ref<engine::MeshView> view;
    std::vector<engine::Vec3> whole;  ///< its vertices without dents
  };
  void Collect();

  std::vector<Panel> panels_;  ///< from the first hard hit on
};

}  // namespace vehicle_view
