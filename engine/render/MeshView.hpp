#pragma once
#include <span>

#include "engine/render/Drawable.hpp"
#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"

namespace engine {

/// Renders a mesh with its object's transform. The mesh and the materials are shared assets.
class MeshView : public Drawable {
 public:
  FIELDS_FROM(MeshView, Drawable)
  FIELD(Asset<Mesh>, mesh);
  FIELD(std::vector<Asset<Material>>, materials);  ///< one per submesh
  FIELD(bool, castsShadow, true);

  /// Copy-on-write: the first call replaces the shared asset with a private copy that is safe to edit.
  Mesh& OwnMesh();
  Material& OwnMaterial(size_t submesh);

  void Draw(DrawList& list) override;

 private:
  const Mesh* ownMesh_ = nullptr;
  std::vector<const Material*> ownMaterials_;
};

/// World-space bounding box of the meshes below an object, its own included, but for those of the `omitted` objects.
Box MeshBounds(const Object& root, std::span<const Ref<Object>> omitted = {});

}  // namespace engine
