#pragma once
#include "engine/input/Input.hpp"
#include "vehicle_sim/common/VehicleDevices.hpp"

namespace gameplay {

/// The player's keys, gamepads and pointer for a car that reads them by itself.
class PlayerDevices : public vehicle_sim::VehicleDevices {
 public:
  explicit PlayerDevices(const engine::World& world) : world_(world) {}

  float Axis(const std::string& name) const override { return GetInput().Axis(name); }
  bool IsHeld(const std::string& key) const override;
  bool WentDown(const std::string& key) const override;
  bool WentUp(const std::string& key) const override;
  engine::Vec2 Pointer() const override;
  engine::Vec3 Acceleration() const override { return GetInput().acceleration; }

 private:
  const engine::Input& GetInput() const { return world_.Get<engine::Input>(); }
  const engine::World& world_;
};

}  // namespace gameplay
