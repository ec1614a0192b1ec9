#pragma once
#include "engine/physics/Collider.hpp"

namespace engine {

/// The triangles of a model, or the tight hull around them. Only hulls can move.
class MeshCollider : public Collider {
 public:
  FIELDS_FROM(MeshCollider, Collider)
  FIELD(Asset<CollisionMesh>, mesh);
  FIELD(std::string, part);  ///< a named node of the model; empty: all of it
  FIELD(bool, convex, false);
  FIELD(std::vector<Vec3>, points);  ///< for a hull without a model

  bool IsHull() const { return convex || !mesh; }
  ColliderShape GetShape(const Vec3& scale) const override;
  void Loaded() override;
};

}  // namespace engine
