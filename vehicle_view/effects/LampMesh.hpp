#pragma once
#include "engine/render/MeshView.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// Drives the emissive colour of a lamp mesh. Several lights may share one mesh, as tail and brake lights do: the
/// brightest wins. With all off, the original material is restored.
class LampMesh : public engine::Component, public vehicle_sim::VehicleLamp {
 public:
  FIELDS(LampMesh)
  FIELD(std::vector<vehicle_sim::Light_Types>, lights);
  FIELD(float, intensity, 2);

  void Wake() override;  ///< registers with the car's lights
  engine::Color OwnColor(int material) const override;
  void SetEmission(int material, bool on) override;
  void SetColors(int material, const engine::Color& color, const engine::Color& emission) override;
  void AfterFrame() override;

 private:
  struct Glow {
    engine::Color color;
    engine::Color emission;
  };
  /// One material of the mesh, and what was requested for it in this frame.
  struct Slot {
    Glow original;
    Glow pending;
    Glow applied;
    bool isOn = false;
    bool isDirty = false;
  };
  Slot& At(int material);

  std::vector<Slot> slots_;
};

}  // namespace vehicle_view
