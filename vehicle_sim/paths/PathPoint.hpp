#pragma once
#include "engine/math/Fields.hpp"

namespace vehicle_sim {

/// A place in the world and the way it faces: one point of a path, such as a navigator point with its help arrow.
struct PathPoint {
  engine::Vec3 position;
  engine::Quat rotation;

  engine::Vec3 Right() const { return rotation * engine::Vec3::kRight; }
  engine::Vec3 Up() const { return rotation * engine::Vec3::kUp; }
  engine::Vec3 Forward() const { return rotation * engine::Vec3::kForward; }
  bool operator==(const PathPoint&) const = default;
};

}  // namespace vehicle_sim
