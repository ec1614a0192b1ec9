#pragma once
#include <cstdint>

#include "engine/math/Box.hpp"

namespace engine {

class Body;
class Collider;

struct Ray {
  Vec3 from;
  Vec3 direction;    ///< normalised
  float length = 0;  ///< m; a ray of length 0 is skipped

  Box Bounds() const {
    Box box;
    box.Include(from);
    box.Include(from + direction * length);
    return box;
  }
};

/// Selects the colliders that a raycast can hit.
struct RayFilter {
  uint32_t layers = ~0u;         ///< layer mask
  bool triggers = true;          ///< whether triggers are hit
  const Body* ignore = nullptr;  ///< this body's colliders are skipped
};

/// The result of a raycast. A ray never hits a collider that it starts inside.
struct RayHit {
  Collider* collider = nullptr;  ///< null on a miss; valid until the end of the frame
  Vec3 point;
  Vec3 normal;  ///< faces the ray's origin
  float distance = 0;

  explicit operator bool() const { return collider; }
};

}  // namespace engine
