#pragma once
#include <array>

#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// How a car stands on the ground, for what lies under and around it: the plane through its tyres' contact patches. The
/// body dives and leans against that plane.
struct GroundPose {
  static constexpr size_t kWheels = 4;
  static constexpr float kLift = 0.015f;  ///< m above the ground, against z-fighting

  /// Without a controller, or with other than four wheel models, it is the body's own plane.
  GroundPose(const engine::Object& car, const vehicle_sim::QVC_Main* controller);

  engine::Vec3 middle;  ///< between the axles
  engine::Vec3 forward;
  engine::Vec3 right;
  bool hasPatches = false;
  std::array<engine::Vec3, kWheels> patches;  ///< front left, front right, rear left, rear right
};

}  // namespace vehicle_view
