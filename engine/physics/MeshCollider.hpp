#pragma once
#include "engine/physics/Collider.hpp"

namespace engine {

/// A triangle mesh or its convex hull. On a Body it is always a convex hull.
class MeshCollider : public Collider {
 public:
  FIELDS_FROM(MeshCollider, Collider)
  FIELD(Asset<CollisionMesh>, mesh);
  FIELD(std::string, part);  ///< name of a node of the model; empty for the whole model
  FIELD(bool, convex, false);
  FIELD(std::vector<Vec3>, points);  ///< vertices of a convex hull, used if there is no mesh

  bool IsHull() const { return convex || !mesh; }
  ColliderShape GetShape(const Vec3& scale) const override;
  void Loaded() override;
};

}  // namespace engine
