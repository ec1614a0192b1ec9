/*
 * Dents the car's meshes around contact points and later eases them back. The first Deform()
 * stores the undeformed vertex positions, which both the dent limit and RepairVehicle() measure
 * against. Repair runs only while `isRepairing` is set, which Deform() doesn't do itself.
 */
#include "vehicle_view/effects/VehicleDeformation.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout
using vehicle_sim::QVC_Main;

bool VehicleDeformation::InitVehicleMeshFilters() {
  return GetObject().Find<MeshView>(Search::Children) != nullptr;
}

/// Collects the deformable meshes: all but the wheels and the driver.
void VehicleDeformation::Collect() {
  const auto* car = GetObject().Get<QVC_Main>();
  // Collecting happens once: a second pass would store dented positions as the originals.
  if (!meshes_.empty() || !car) return;
  for (MeshView* view : GetObject().FindAll<MeshView>(Search::Children)) {
    const auto holds = [&](const Ref<Object>& wheel) {
      return wheel && (&view->GetObject() == wheel.Get() || view->GetObject().IsDescendantOf(*wheel));
    };
    if (!view->mesh || !view->IsOn() || std::any_of(car->wheelMeshes.begin(), car->wheelMeshes.end(), holds)) continue;
    if (car->qvc_driver && view->GetObject().IsDescendantOf(*car->qvc_driver)) continue;
    DeformedMesh& entry = meshes_.emplace_back();
    entry.view = view;
    for (const Mesh::Vertex& vertex : view->mesh->vertices) entry.original.push_back(vertex.position);
  }
}

// Needs a QVC_Main on the same object, whose settings it reads without a check.
void VehicleDeformation::Deform(const Contact& contact, const Vec3& impact) {
  Collect();
  const vehicle_sim::QVC_VehicleSettings& settings = GetObject().Get<QVC_Main>()->qvcVS;
  const float radius = settings.maximumDeformationDistance;
  const float maxShift = settings.maximumVertiexShift;
  // Hits accumulate through a saturating curve, so no dent exceeds `maxShift` in either direction.
  const auto push = [&](float& now, float original, float by) {
    // Undoes the curve, adds the hit and applies the curve again. With `maxShift` 0.1, a push of 1
    // moves a vertex 0.05, and a second one takes it to 0.067, just as a single push of 2 would.
    // The cap at 0.999 keeps the divisor above zero.
    const float before = (now - original) / maxShift;
    const float sum = by + before / (1 - std::min(std::abs(before), 0.999f));
    now = original + maxShift * sum / (1 + std::abs(sum));
  };
  for (const DeformedMesh& entry : meshes_) {
    if (!entry.view) continue;
    Mesh* mesh = nullptr;
    for (const ContactPoint& point : contact.points) {
      const Vec3 localPoint = entry.view->GetObject().ToLocal(point.point);
      const std::vector<Mesh::Vertex>& current = entry.view->mesh->vertices;
      for (size_t i = 0; i < entry.original.size() && i < current.size(); ++i) {
        // With a radius of 0.5, a vertex 0.2 away takes 0.6 of the impact; at the radius or beyond
        // it stays put.
        const float falloff = (radius - Distance(localPoint, current[i].position)) / radius;
        if (falloff <= 0) continue;
        if (!mesh) mesh = &entry.view->OwnMesh();
        Vec3& vertex = mesh->vertices[i].position;
        push(vertex.x, entry.original[i].x, impact.x * falloff);
        push(vertex.y, entry.original[i].y, impact.y * falloff);
        push(vertex.z, entry.original[i].z, impact.z * falloff);
      }
    }
    if (!mesh) continue;
    mesh->ComputeNormals();
    mesh->Changed();
  }
}

void VehicleDeformation::RepairVehicle(float seconds) {
  constexpr float kRepairRate = 3;        // 1/s
  constexpr float kSnapDistance = 0.01f;  // m
  if (!isRepairing) return;
  // Cleared first, then set again by any vertex that still has some way to go.
  isRepairing = false;
  for (const DeformedMesh& entry : meshes_) {
    if (!entry.view) continue;
    Mesh* mesh = nullptr;
    for (size_t i = 0; i < entry.original.size() && i < entry.view->mesh->vertices.size(); ++i) {
      if (entry.view->mesh->vertices[i].position == entry.original[i]) continue;
      if (!mesh) mesh = &entry.view->OwnMesh();
      Vec3& vertex = mesh->vertices[i].position;
      // A step of 0.02 s closes 6% of the remaining gap. Such steps only approach the original, so
      // the snap below is what lets the repair end.
      vertex = Lerp(vertex, entry.original[i], seconds * kRepairRate);
      if (Distance(vertex, entry.original[i]) < kSnapDistance)
        vertex = entry.original[i];
      else
        isRepairing = true;
    }
    if (!mesh) continue;
    mesh->ComputeNormals();
    mesh->Changed();
  }
}

}  // namespace vehicle_view
