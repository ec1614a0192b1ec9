#pragma once
#include <functional>

#include "engine/physics/Physics.hpp"
#include "vehicle_sim/common/VehicleDevices.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

/// A wide plane with one car on it and nothing else, for tests and measurements. Somebody holds its keys: up and down,
/// left and right, as a player would.
class ProvingGround : private VehicleDevices {
 public:
  /// Builds the car in the world, or copies a template.
  using CarFactory = std::function<QVC_Main&(World&)>;
  /// `types` must have those of physics and cars.
  ProvingGround(Resources& resources, const CarFactory& make, const ComponentTypes& types = Types());
  static const ComponentTypes& Types();

  World& GetWorld() { return world_; }
  QVC_Main& Car() { return *car_; }
  Vec3 Position() const { return car_->GetObject().Position(); }
  float Speed() const { return car_->rigidSpeed_kph; }  ///< km/h
  float ForwardSpeed() const;                           ///< m/s; below 0 backwards

  float pedals = 0;              ///< 1 drives forwards, -1 brakes and then drives backwards
  float steer = 0;               ///< -1 to 1
  float handbrake = 0;           ///< 0 to 1
  float frameTime = 0.02f;       ///< s
  std::function<void()> onStep;  ///< after each frame

  void Drive(float seconds);
  /// Until the condition holds; gives the seconds it took, or -1 when `most` have passed.
  float DriveUntil(const std::function<bool()>& condition, float most = 60);
  /// Speeds up or brakes, and then keeps to this speed for a while.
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
