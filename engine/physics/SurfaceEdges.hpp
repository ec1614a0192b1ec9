#pragma once
#include <cstdint>
#include <vector>

#include "engine/math/Vec.hpp"

namespace engine {

/// Which edges of a surface a body may really bump into. All others are seams in something smooth: a body that slides
/// over them must not feel them.
struct SurfaceEdges {
  /// Three corners for each triangle. Corners at exactly the same place are joined.
  explicit SurfaceEdges(const std::vector<Vec3>& corners);

  /// For each triangle, bit k is the edge from corner k to the next one.
  std::vector<uint8_t> real;    ///< ridges of more than about 25 degrees, and borders
  std::vector<uint8_t> border;  ///< no other triangle has this edge
};

}  // namespace engine
