#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"

namespace engine {

/// Shows a mesh at its object's place. Mesh and materials are shared until it takes some of its own.
class MeshView : public Drawable {
 public:
  FIELDS_FROM(MeshView, Drawable)
  FIELD(Asset<Mesh>, mesh);
  FIELD(std::vector<Asset<Material>>, materials);  ///< one for each part of the mesh
  FIELD(bool, castsShadow, true);

  /// A copy that only this one shows, made at the first call.
  Mesh& OwnMesh();
  Material& OwnMaterial(size_t part);

  void Draw(DrawList& list) override;

 private:
  const Mesh* ownMesh_ = nullptr;
  std::vector<const Material*> ownMaterials_;
};

}  // namespace engine
