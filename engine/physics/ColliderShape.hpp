#pragma once
#include <vector>

#include "engine/physics/CollisionMesh.hpp"

namespace engine {

/// The geometry of a collider, as a tagged struct. A sphere is a capsule of zero length.
struct ColliderShape {
  enum Kind { Box, Capsule, ConvexHull, TriangleMesh } kind = Box;

  Vec3 centre;                                                      ///< Box
  Vec3 halfExtents;                                                 ///< Box: half extents
  Vec3 ends[2];                                                     ///< Capsule: centres of the caps
  float radius = 0;                                                 ///< Capsule
  std::vector<Vec3> points;                                         ///< ConvexHull
  std::shared_ptr<const CollisionMesh::TriangleMesh> triangleMesh;  ///< TriangleMesh: static colliders only
};

}  // namespace engine
