#pragma once
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// Implements VehicleMesh for the MeshView on its object: body paint, tyre compounds, shift lights.
class MeshMaterials : public engine::Component, public vehicle_sim::VehicleMesh {
 public:
  FIELDS(MeshMaterials)

  void SetMaterial(int slot, const std::string& path) override;
  /// Tints the materials of this name ("paint" on a body) on a private copy, so other cars keep theirs.
  void SetColor(const std::string& material, const engine::Color& color) override;
};

}  // namespace vehicle_view
