#pragma once
#include "engine/math/Fields.hpp"

namespace vehicle_sim {

/// Position and rotation of one point of a path.
struct PathPoint {
  engine::Vec3 position;
  engine::Quat rotation;

  engine::Vec3 Right() const { return rotation * engine::Vec3::kRight; }
  engine::Vec3 Up() const { return rotation * engine::Vec3::kUp; }
  engine::Vec3 Forward() const { return rotation * engine::Vec3::kForward; }
  bool operator==(const PathPoint&) const = default;
};

}  // namespace vehicle_sim
