#pragma once
#include <vector>

#include "engine/physics/CollisionMesh.hpp"

namespace engine {

/// The form of a collider, whatever kind it is.
struct ColliderShape {
  enum Kind { Box, Rod, Hull, Surface } kind = Box;

  Vec3 centre, half;                                      ///< of a box
  Vec3 ends[2];                                           ///< of a rod; equal for a ball
  float radius = 0;                                       ///< of a rod
  std::vector<Vec3> points;                               ///< a hull encloses them
  std::shared_ptr<const CollisionMesh::Surface> surface;  ///< one layer of triangles; stands still
};

}  // namespace engine
