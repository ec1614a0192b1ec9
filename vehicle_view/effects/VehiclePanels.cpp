/*
 * Dents body panels where contacts hit and smooths them out over time. Deform() gathers the panels
 * on first use, keeping each vertex's whole position as the reference for later dents and for
 * RepairVehicle(). Meshes that are wheels or hang below one are left out.
 */
#include "vehicle_view/effects/VehiclePanels.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: this part stands right on the engine
using vehicle_sim::QVC_Main;

bool VehiclePanels::InitVehicleMeshFilters() {
  return GetObject().Find<MeshView>(Search::Children) != nullptr;
}

/// Wheels stay round.
void VehiclePanels::Collect() {
  const auto* car = GetObject().Get<QVC_Main>();
  // The whole shape is recorded only while the list is empty, before the first dent changes it.
  if (!panels_.empty() || !car) return;
  for (MeshView* view : GetObject().FindAll<MeshView>(Search::Children)) {
    const auto holds = [&](const Ref<Object>& wheel) {
      return wheel && (&view->GetObject() == wheel.Get() || view->GetObject().IsDescendantOf(*wheel));
    };
    if (!view->mesh || !view->IsOn() || std::any_of(car->wheelMeshes.begin(), car->wheelMeshes.end(), holds)) continue;
    Panel& panel = panels_.emplace_back();
    panel.view = view;
    for (const Mesh::Vertex& vertex : view->mesh->vertices) panel.whole.push_back(vertex.position);
  }
}

void VehiclePanels::Deform(const Contact& contact, const Vec3& impact) {
  Collect();
  const vehicle_sim::QVC_VehicleSettings& settings = GetObject().Get<QVC_Main>()->qvcVS;
  const float reach = settings.maximumDeformationDistance, most = settings.maximumVertiexShift;
  // Every hit adds to the last, but no dent gets deeper than `most`, whichever way it goes.
  const auto push = [&](float& now, float whole, float by) {
    // With `most` at 0.2, a push of 0.5 gives 0.2 * 0.5 / 1.5 = 0.067. A second one maps that back
    // to 0.5, adds 0.5 and gives 0.1.
    const float before = (now - whole) / most, sum = by + before / (1 - std::min(std::abs(before), 0.999f));
    now = whole + most * sum / (1 + std::abs(sum));
  };
  for (const Panel& panel : panels_) {
    if (!panel.view) continue;
    Mesh* mesh = nullptr;
    for (const ContactPoint& point : contact.points) {
      const Vec3 place = panel.view->GetObject().ToLocal(point.point);
      const std::vector<Mesh::Vertex>& seen = panel.view->mesh->vertices;
      for (size_t i = 0; i < panel.whole.size() && i < seen.size(); ++i) {
        const float near = (reach - Distance(place, seen[i].position)) / reach;
        if (near <= 0) continue;
        // Asked for only when a vertex is within reach, so panels out of range skip the normals
        // and the change notice below.
        if (!mesh) mesh = &panel.view->OwnMesh();
        Vec3& vertex = mesh->vertices[i].position;
        push(vertex.x, panel.whole[i].x, impact.x * near);
        push(vertex.y, panel.whole[i].y, impact.y * near);
        push(vertex.z, panel.whole[i].z, impact.z * near);
      }
    }
    if (!mesh) continue;
    mesh->ComputeNormals();
    mesh->Changed();
  }
}

void VehiclePanels::RepairVehicle(float seconds) {
  if (!isRepairing) return;
  isRepairing = false;
  for (const Panel& panel : panels_) {
    if (!panel.view) continue;
    Mesh* mesh = nullptr;
    for (size_t i = 0; i < panel.whole.size() && i < panel.view->mesh->vertices.size(); ++i) {
      // Vertices already in place are skipped, so a panel without dents isn't touched.
      if (panel.view->mesh->vertices[i].position == panel.whole[i]) continue;
      if (!mesh) mesh = &panel.view->OwnMesh();
      Vec3& vertex = mesh->vertices[i].position;
      // Each call closes a share of the gap, 0.1 to 0.094 in 0.02 s. Below 0.01 the vertex snaps
      // home, and once all have done so `isRepairing` stays false.
      vertex = Lerp(vertex, panel.whole[i], seconds * 3);
      if (Distance(vertex, panel.whole[i]) < 0.01f)
        vertex = panel.whole[i];
      else
        isRepairing = true;
    }
    if (!mesh) continue;
    mesh->ComputeNormals();
    mesh->Changed();
  }
}

}  // namespace vehicle_view
