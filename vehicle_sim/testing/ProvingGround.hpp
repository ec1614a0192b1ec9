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
  using Make = std::function<QVC_Main&(World&)>;
  /// `types` must have those of physics and cars.
  ProvingGround(Resources& resources, const Make& make, const ComponentTypes& types = Types());
  static const ComponentTypes& Types();

  World& GetWorld() { return world_; }
  QVC_Main& Car() { return *car_; }
  Vec3 Place() const { return car_->GetObject().Position(); }
  float Speed() const { return car_->rigidSpeed_kph; }  ///< km/h
  float SpeedAhead() const;                             ///< m/s; below 0 backwards

  float pedals = 0;              ///< 1 drives forwards, -1 brakes and then drives backwards
  float steer = 0;               ///< -1 to 1
  float handbrake = 0;           ///< 0 to 1
  std::function<void()> onStep;  ///< after each step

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

/// What a car does on a list of manoeuvres.
struct DriveFigures {
  float to100 = -1, to200 = -1;   ///< s; -1: never
  float topSpeed = 0;             ///< km/h
  float brake100 = 0;             ///< m from 100 km/h to rest
  float grip80 = 0, grip140 = 0;  ///< g in a bend at half lock, at these km/h
  float rebound = 0;              ///< of the speed of a fall, at worst, with which it rises again
  float restError = 0;            ///< m from its height at rest, 4 s after a fall, at worst
  float slalom = 0;               ///< km/h at which it still gets through

  static DriveFigures Measure(Resources& resources, const ProvingGround::Make& make,
                              const ComponentTypes& types = ProvingGround::Types());
};

}  // namespace vehicle_sim
