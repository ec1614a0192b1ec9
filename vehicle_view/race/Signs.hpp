#pragma once
#include "vehicle_sim/common/Presentation.hpp"

/// Small things that a race writes on, or lights up.
namespace vehicle_view {

/// Lets the simulation write into the text beside it, on the screen or in the scene.
class Lettering : public engine::Component, public vehicle_sim::VehicleText {
 public:
  FIELDS(Lettering)
  void SetText(const std::string& text) override;
};

/// A start lamp on the screen: the plate beside it takes the colour of QVAI_Resources' material for on or off.
class ScreenLamp : public engine::Component, public vehicle_sim::VehicleLamp {
 public:
  FIELDS(ScreenLamp)
  engine::Color OwnColor(int) const override { return {}; }
  void SetEmission(int material, bool on) override;
  void SetColors(int, const engine::Color&, const engine::Color&) override {}
};

/// A driver's name above the car; turns to who looks, and goes when that is far away.
class QVAI_InfoStrip : public engine::Component {
 public:
  FIELDS(QVAI_InfoStrip)
  FIELD(engine::Ref<engine::Object>, container);
  void Frame() override;
};

}  // namespace vehicle_view
