#pragma once
#include <string>

#include "engine/math/Vec.hpp"

namespace vehicle_sim {

/// Keys, pads, pointer and tilt as a car reads them: a service of the world. Without it nobody touches the controls.
class VehicleDevices {
 public:
  virtual ~VehicleDevices() = default;
  virtual float Axis(const std::string& name) const = 0;    ///< "Horizontal", or a pad's own name; -1 to 1
  virtual bool IsHeld(const std::string& key) const = 0;    ///< a key, or a pad's button
  virtual bool WentDown(const std::string& key) const = 0;  ///< in this frame
  virtual bool WentUp(const std::string& key) const = 0;
  virtual engine::Vec2 Pointer() const = 0;       ///< 0 to 1 across and up the screen
  virtual engine::Vec3 Acceleration() const = 0;  ///< of the device, in g
};

}  // namespace vehicle_sim
