#pragma once
#include "engine/render/MeshView.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// An on/off lamp, such as a start light: toggles the emission of a mesh on or below its object.
class SignalLamp : public engine::Component, public vehicle_sim::VehicleLamp {
 public:
  FIELDS(SignalLamp)

  engine::Color OwnColor(int material) const override;
  void SetEmission(int material, bool on) override;
  void SetColors(int, const engine::Color&, const engine::Color&) override {}

 private:
  engine::MeshView* Mesh(int material) const;
};

}  // namespace vehicle_view
