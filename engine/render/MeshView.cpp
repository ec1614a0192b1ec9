/*
 * Queues a mesh for drawing and hands out private copies of its shared assets. The two private
 * members remember which assets are already copies, so repeated calls don't copy again. MeshBounds
 * merges the world-space boxes of a subtree.
 */
#include "engine/render/MeshView.hpp"

#include <algorithm>

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

Mesh& MeshView::OwnMesh() {
  // Comparing pointers instead of keeping a flag means that assigning another asset to `mesh`
  // later leads to a fresh copy.
  if (mesh && mesh.get() != ownMesh_) {
    auto copy = std::make_shared<Mesh>();
    copy->name = mesh->name;
    copy->vertices = mesh->vertices;
    copy->indices = mesh->indices;
    copy->submeshes = mesh->submeshes;
    copy->Changed();
    ownMesh_ = copy.get();
    mesh = std::move(copy);
  }
  return *mesh;
}

Material& MeshView::OwnMaterial(size_t submesh) {
  Asset<Material>& material = materials.at(submesh);
  // Two submeshes with the same shared material get separate copies, one for each slot asked for.
  if (std::find(ownMaterials_.begin(), ownMaterials_.end(), material.get()) == ownMaterials_.end()) {
    material = std::make_shared<Material>(*material);
    ownMaterials_.push_back(material.get());
  }
  return *material;
}

void MeshView::Draw(DrawList& list) {
  if (mesh && (castsShadow || !list.IsShadowPass())) list.Add(*this, *mesh, materials, GetObject().GetPose());
}

Box MeshBounds(const Object& root, std::span<const Ref<Object>> omitted) {
  Box all;
  for (const MeshView* view : root.FindAll<MeshView>(Search::Children)) {
    const Object& object = view->GetObject();
    if (!view->mesh || std::ranges::find(omitted, &object, &Ref<Object>::Get) != omitted.end()) continue;
    all.Include(object.GetPose() * view->mesh->GetBounds());
  }
  return all;
}

}  // namespace engine
