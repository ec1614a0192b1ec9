#pragma once
#include "engine/render/MeshView.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// A lamp's glass, on the object of its mesh. Several of a car's lights may shine through one glass, as tail lights and
/// brake lights do: the brightest shows. While none does, it looks as its maker painted it.
class LampMesh : public engine::Component, public vehicle_sim::VehicleLamp {
 public:
  FIELDS(LampMesh)
  FIELD(std::vector<vehicle_sim::Light_Types>, lights);
  FIELD(float, intensity, 2);

  void Wake() override;  ///< joins what glows with these lights
  engine::Color OwnColor(int material) const override;
  void SetEmission(int material, bool on) override;
  void SetColors(int material, const engine::Color& color, const engine::Color& emission) override;
  void AfterFrame() override;

 private:
  struct Glow {
    engine::Color color, emission;
  };
  /// One of the mesh's materials, and what it was told since the last frame.
  struct Glass {
    Glow own, wanted, shown;
    bool isOn = false, wasTold = false;
  };
  Glass& At(int material);

  std::vector<Glass> glasses_;
};

}  // namespace vehicle_view
