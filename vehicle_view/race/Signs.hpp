#pragma once
#include "vehicle_sim/common/Presentation.hpp"

/// Small adapters for race control's labels and lamps.
namespace vehicle_view {

/// Implements VehicleText for the Text or SceneText on its object.
class VehicleLabel : public engine::Component, public vehicle_sim::VehicleText {
 public:
  FIELDS(VehicleLabel)
  void SetText(const std::string& text) override;
};

/// An on-screen start light: its Image takes the colour of QVAI_Resources' on or off material.
class ScreenLamp : public engine::Component, public vehicle_sim::VehicleLamp {
 public:
  FIELDS(ScreenLamp)
  engine::Color OwnColor(int) const override { return {}; }
  void SetEmission(int material, bool on) override;
  void SetColors(int, const engine::Color&, const engine::Color&) override {}
};

/// A name tag above a car: a billboard that stays small on the screen, and fades where it would be in the way.
class QVAI_InfoStrip : public engine::Component {
 public:
  FIELDS(QVAI_InfoStrip)
  FIELD(engine::Ref<engine::Object>, container);
  /// A place on this car, raised where the car would hide the tag.
  static engine::Vec3 ClearOf(const engine::Object& car, engine::Vec3 place);
  void Frame() override;
};

}  // namespace vehicle_view
