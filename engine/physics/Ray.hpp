#pragma once
#include <cstdint>

#include "engine/math/Vec.hpp"

namespace engine {

class Body;
class Collider;

struct Ray {
  Vec3 from;
  Vec3 direction;    ///< of length 1
  float length = 0;  ///< m; 0: this ray isn't cast
};

/// What a ray may meet.
struct RayFilter {
  uint32_t layers = ~0u;         ///< a bit for each layer
  bool triggers = true;          ///< trigger colliders too
  const Body* ignore = nullptr;  ///< goes through this body's colliders
};

/// Where a ray met a surface. A collider that the ray starts inside is never met.
struct RayHit {
  Collider* collider = nullptr;  ///< none: nothing was met. Lives at least until the end of the frame
  Vec3 point, normal;            ///< the normal points towards the side the ray came from
  float distance = 0;

  explicit operator bool() const { return collider; }
};

}  // namespace engine
