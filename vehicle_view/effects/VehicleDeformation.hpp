#pragma once
#include "engine/physics/ContactListener.hpp"
#include "engine/render/MeshView.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// Mesh deformation by collisions, while `enableVehicleDeformation` is set. Lives on the car's root object.
class VehicleDeformation : public engine::Component, public vehicle_sim::VehicleBodywork {
 public:
  FIELDS(VehicleDeformation)

  bool isRepairing = false;  ///< until no dent is left

  bool InitVehicleMeshFilters() override;
  void RepairVehicle(float seconds) override;
  /// Displaces the vertices near the contact points; `impact` is in car space.
  void Deform(const engine::Contact& contact, const engine::Vec3& impact);

 private:
  struct DeformedMesh {
    engine::Ref<engine::MeshView> view;
    std::vector<engine::Vec3> original;  ///< undeformed vertex positions
  };
  void Collect();

  std::vector<DeformedMesh> meshes_;  ///< filled at the first hard hit
};

}  // namespace vehicle_view
