#include "vehicle_view/effects/OpponentModel.hpp"

#include "engine/render/MeshView.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

void OpponentModel::Start() {
  const auto* car = GetObject().Find<vehicle_sim::QVC_Main>(Search::Parents);
  if (!file || !car || car->isPlayer) return;
  for (MeshView* view : car->GetObject().FindAll<MeshView>(Search::Children, true)) {
    const Object& part = view->GetObject();
    const bool isDriver = car->qvc_driver && part.IsDescendantOf(*car->qvc_driver);
    if (isDriver || part.Find<vehicle_sim::VehicleBone>(Search::Parents, true)) continue;
    const std::string& name = part.name;
    const auto match = std::find_if(file->nodes.begin(), file->nodes.end(),
                                    [&](const ModelFile::Node& node) { return node.mesh && node.name == name; });
    if (match == file->nodes.end()) {
      view->SetEnabled(false);
      continue;
    }
    std::vector<Asset<Material>> materials = match->materials;
    for (Asset<Material>& material : materials)
      for (const Asset<Material>& present : view->materials)
        if (!material->baseColorMap && present->name == material->name) material = present;
    view->mesh = match->mesh;
    view->materials = std::move(materials);
  }
}

}  // namespace vehicle_view
