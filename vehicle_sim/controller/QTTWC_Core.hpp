#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/controller/SuspensionSettings.hpp"

namespace vehicle_sim {

/// Balance controller for two-wheelers: keeps them upright and leans them into corners.
struct QTTWC_Core {
  float lean = 0;              ///< tangent of the lean angle; positive to the right
  Vec3 torqueTargetDirection;  ///< target up vector

  // The game doesn't use these yet.

  /// Returns the roll torque in N m. Without a rider the speed counts as at least 10 km/h.
  float TwoWheelForces(const Body& body, const SuspensionSettings& settings, float steeringAngle, bool hasDriver,
                       float fixed_time_dt);
  /// Adds an object that records the handlebar's neutral pose.
  static Object& AddWheelGhost(const Object& steeringWheel);
};

}  // namespace vehicle_sim
