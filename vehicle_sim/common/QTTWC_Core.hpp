#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/controller/SuspensionSettings.hpp"

namespace vehicle_sim {

/// What keeps a vehicle on two wheels upright, and leans it into its bends.
struct QTTWC_Core {
  float lean = 0;              ///< m aside for each m up; to the right
  Vec3 torqueTargetDirection;  ///< where its up should point

  /// N m about its length. Without a rider it counts as rolling at 10 km/h at least.
  float TwoWheelForces(const Body& body, const SuspensionSettings& settings, float steeringAngle, bool hasDriver,
                       float fixed_time_dt);
  /// Marks how a handlebar stands when it points ahead.
  static Object& AddWheelGhost(const Object& steeringWheel);
};

}  // namespace vehicle_sim
