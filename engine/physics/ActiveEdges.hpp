#pragma once
#include <cstdint>
#include <vector>

#include "engine/math/Vec.hpp"

namespace engine {

/// Classifies the edges of a triangle mesh to prevent ghost collisions. Only active edges may produce edge normals; the
/// others are internal edges of a smooth surface, which a sliding body must not catch on.
struct ActiveEdges {
  /// Takes three vertices per triangle. Vertices at identical positions are welded.
  explicit ActiveEdges(const std::vector<Vec3>& vertices);

  /// One mask per triangle; bit k is the edge from vertex k to the next.
  std::vector<uint8_t> active;    ///< convex edges sharper than about 25 degrees, and boundary edges
  std::vector<uint8_t> boundary;  ///< edges that belong to one triangle only
};

}  // namespace engine
