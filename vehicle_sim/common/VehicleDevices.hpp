#pragma once
#include <string>

#include "engine/math/Vec.hpp"

namespace vehicle_sim {

/// World service for keyboard, gamepad, pointer and accelerometer input. Without it all inputs read as idle.
class VehicleDevices {
 public:
  virtual ~VehicleDevices() = default;
  virtual float Axis(const std::string& name) const = 0;    ///< "Horizontal", or a pad's own name; -1 to 1
  virtual bool IsHeld(const std::string& key) const = 0;    ///< a key, or a pad's button
  virtual bool WentDown(const std::string& key) const = 0;  ///< in this frame
  virtual bool WentUp(const std::string& key) const = 0;
  virtual engine::Vec2 Pointer() const = 0;       ///< normalised screen position, y up
  virtual engine::Vec3 Acceleration() const = 0;  ///< of the device, in g
};

}  // namespace vehicle_sim
