#pragma once
#include <functional>

#include "engine/physics/Physics.hpp"
#include "vehicle_sim/common/VehicleDevices.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

/// A large flat plane with a single car, for tests and measurements. The public input fields act as the player's keys.
class ProvingGround : private VehicleDevices {
 public:
  /// Builds the car in the world, or instantiates a template.
  using CarFactory = std::function<QVC_Main&(World&)>;
  /// `types` must include the physics and vehicle components.
  ProvingGround(Resources& resources, const CarFactory& factory, const ComponentTypes& types = Types());
  static const ComponentTypes& Types();

  World& GetWorld() { return world_; }
  QVC_Main& Car() { return *car_; }
  Vec3 Position() const { return car_->GetObject().Position(); }
  float Speed() const { return car_->rigidSpeed_kph; }  ///< km/h
  float ForwardSpeed() const;                           ///< m/s; negative in reverse

  float pedals = 0;              ///< 1 accelerates; -1 brakes, then reverses
  float steer = 0;               ///< -1 to 1
  float handbrake = 0;           ///< 0 to 1
  float frameTime = 0.02f;       ///< s
  std::function<void()> onStep;  ///< called after each frame

  void Drive(float seconds);
  /// Drives until the condition holds. Returns the seconds taken, or -1 on a timeout.
  float DriveUntil(const std::function<bool()>& condition, float timeout = 60);
  /// Reaches this speed, then holds it for `seconds`.
  void Cruise(float kph, float seconds = 0);

 private:
  float Axis(const std::string& name) const override;
  bool IsHeld(const std::string&) const override { return false; }
  bool WentDown(const std::string&) const override { return false; }
  bool WentUp(const std::string&) const override { return false; }
  Vec2 Pointer() const override { return {}; }
  Vec3 Acceleration() const override { return {}; }

  World world_;
  QVC_Main* car_;
};

}  // namespace vehicle_sim
