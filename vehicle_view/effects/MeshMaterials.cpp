#include "vehicle_view/effects/MeshMaterials.hpp"

#include "engine/render/MeshView.hpp"

namespace vehicle_view {

void MeshMaterials::SetMaterial(int slot, const std::string& path) {
  auto* view = GetObject().Get<engine::MeshView>();
  if (!view || path.empty() || static_cast<size_t>(slot) >= view->materials.size()) return;
  engine::Asset<engine::Material>& current = view->materials[static_cast<size_t>(slot)];
  if (current->path == path) return;
  if (auto material = GetWorld().Get<engine::Resources>().Load<engine::Material>(path)) current = material;
}

void MeshMaterials::SetColor(const std::string& material, const engine::Color& color) {
  auto* view = GetObject().Get<engine::MeshView>();
  for (size_t i = 0; view && i < view->materials.size(); ++i)
    if (view->materials[i]->name == material) view->OwnMaterial(i).color = color;
}

}  // namespace vehicle_view
