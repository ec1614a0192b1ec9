#include "vehicle_view/authoring/CarMeshes.hpp"

#include "engine/core/Text.hpp"

namespace vehicle_view::CarMeshes {

using namespace engine;  // NOLINT: used throughout

static std::vector<MeshView*> ViewsBelow(const Object& root) {
  std::vector<MeshView*> views = root.FindAll<MeshView>(Search::Children);
  std::erase_if(views, [](const MeshView* view) { return !view->mesh; });
  return views;
}

Box GetTotalBounds(Object& root) {
  const Quat rotation = root.LocalRotation();
  root.SetRotation({});
  const Box bounds = MeshBounds(root);
  root.SetLocalRotation(rotation);
  return bounds;
}

bool IsNotLOD_Over0(const std::string& name) {
  const std::string lowerCase = engine::ToLower(name);
  return std::ranges::none_of(std::array{"lod1", "lod2", "lod3"},
                              [&](const char* level) { return lowerCase.find(level) != std::string::npos; });
}

Object* GetTireMesh(const Object& wheelMesh) {
  Object* tyre = nullptr;
  float furthest = 0;
  for (const MeshView* view : ViewsBelow(wheelMesh)) {
    if (!IsNotLOD_Over0(view->GetObject().name)) continue;
    const std::vector<Mesh::Vertex>& vertices = view->mesh->vertices;
    for (size_t i = 0; i < vertices.size(); i += vertices.size() / 100 + 1) {
      if (vertices[i].position.Length() <= furthest) continue;
      furthest = vertices[i].position.Length();
      tyre = &view->GetObject();
    }
  }
  return tyre;
}

void ResetTriggerCollider(vehicle_sim::QVC_Main& trailer) {
  constexpr Vec3 kSizeFactors[] = {{1, 1, 1}, {0.7f, 1, 0.95f}, {0.95f, 1, 0.7f}};
  Object& root = trailer.GetObject();
  const Box bounds = GetTotalBounds(root);
  for (size_t i = 0; i < std::size(kSizeFactors); ++i) {
    const std::string name = "Trigger Collider " + std::to_string(i + 1);
    if (Object* before = root.Find(name)) trailer.GetWorld().Destroy(*before, true);
    Object& object = root.AddChild(name);
    object.layer = trailer.kit->layers->layerTrigger;
    auto& box = object.Add<BoxCollider>();
    box.trigger = true;
    box.centre = bounds.Centre() - root.Position();
    box.size = bounds.Size() * kSizeFactors[i];
    box.Changed();
  }
}

std::vector<CombineEntry> combineMesh(const Object& source) {
  std::vector<CombineEntry> entries;
  for (const MeshView* view : ViewsBelow(source)) {
    entries.push_back({GetOppositeFaces(*view->mesh), view->GetObject().GetPose()});
    view->GetObject().SetActive(false);
  }
  return entries;
}

Asset<Mesh> GetOppositeFaces(const Mesh& box) {
  constexpr size_t kIndicesPerFace = 6;
  auto ends = std::make_shared<Mesh>();
  ends->vertices = box.vertices;
  for (size_t first : {size_t{0}, 2 * kIndicesPerFace})
    for (size_t i = first; i < first + kIndicesPerFace && i < box.indices.size(); ++i)
      ends->indices.push_back(box.indices[i]);
  ends->submeshes = {{0, static_cast<uint32_t>(ends->indices.size())}};
  ends->ComputeNormals();
  ends->Changed();
  return ends;
}

}  // namespace vehicle_view::CarMeshes
