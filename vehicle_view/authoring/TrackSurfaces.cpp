#include "vehicle_view/authoring/TrackSurfaces.hpp"

#include "engine/core/Log.hpp"
#include "engine/physics/Collider.hpp"
#include "engine/render/MeshView.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

namespace {

struct LayerRule {
  const char* name;
  int layer;
  const TrackSurfaces::Materials& materials;
};

std::array<LayerRule, 4> LayerRules(const TrackSurfaces& track, const TrackSurfaces::Layers& layers) {
  return {{{"layerRoad", layers.layerRoad, track.layerRoadMaterials},
           {"layerCurb", layers.layerCurb, track.layerCurbMaterials},
           {"layerOffroad", layers.layerOffroad, track.layerOffroadMaterials},
           {"layerObstacle", layers.layerObstacle, track.layerObstacleMaterials}}};
}

std::vector<MeshView*> Meshes(const TrackSurfaces& track) {
  return track.goTrack.FindAll<MeshView>(Search::Children);
}

bool IsDrawnWithAny(const MeshView& mesh, const TrackSurfaces::Materials& materials) {
  return !mesh.materials.empty() && std::ranges::find(materials, mesh.materials.front()) != materials.end();
}

/// Returns whether the layer has changed.
bool SetLayer(Object& part, int layer) {
  if (std::exchange(part.layer, layer) == layer) return false;
  if (auto* collider = part.Get<Collider>()) collider->Changed();
  return true;
}

void SetPhysicMaterial(Collider& collider, const std::string& material) {
  if (std::exchange(collider.material, material) == material) return;
  collider.Changed();
  if (!material.empty()) LogInfo(collider.GetObject().name + " - physic material : " + material);
}

}  // namespace

void TrackSurfaces::ApplyLayers(const Layers& layers) const {
  for (const MeshView* mesh : Meshes(*this)) {
    Object& part = mesh->GetObject();
    for (const LayerRule& rule : LayerRules(*this, layers))
      if (IsDrawnWithAny(*mesh, rule.materials) && SetLayer(part, rule.layer))
        LogInfo(part.name + " - layer : " + rule.name);
  }
}

void TrackSurfaces::ApplyDefaultLayers(const Layers& layers) const {
  for (const MeshView* mesh : Meshes(*this)) {
    Object& part = mesh->GetObject();
    const auto isOnLayer = [&](const LayerRule& rule) { return part.layer == rule.layer; };
    if (std::ranges::any_of(LayerRules(*this, layers), isOnLayer)) continue;
    if (SetLayer(part, defaultLayer)) LogInfo(part.name + " - layer : defaultLayer");
  }
}

void TrackSurfaces::RemoveLayers() const {
  for (const MeshView* mesh : Meshes(*this)) SetLayer(mesh->GetObject(), 0);
}

void TrackSurfaces::ApplyPhysicMaterials(GroundMaterials grounds) const {
  for (const MeshView* mesh : Meshes(*this)) {
    auto* collider = mesh->GetObject().Get<Collider>();
    if (!collider) continue;
    for (size_t i = 0; i < std::min(grounds.size(), physicMaterialFromMaterials.size()); ++i)
      if (IsDrawnWithAny(*mesh, physicMaterialFromMaterials[i].materials))
        SetPhysicMaterial(*collider, grounds[i].physicMaterial);
  }
}

void TrackSurfaces::ApplyDefaultPhysicMaterials(GroundMaterials grounds) const {
  std::vector<std::string> listed;
  for (size_t i = 0; i < std::min(grounds.size(), physicMaterialFromMaterials.size()); ++i)
    if (!physicMaterialFromMaterials[i].materials.empty()) listed.push_back(grounds[i].physicMaterial);
  for (const MeshView* mesh : Meshes(*this)) {
    auto* collider = mesh->GetObject().Get<Collider>();
    if (collider && std::ranges::find(listed, collider->material) == listed.end())
      SetPhysicMaterial(*collider, defaultPhysicMaterial);
  }
}

void TrackSurfaces::RemovePhysicMaterials() const {
  for (const MeshView* mesh : Meshes(*this))
    if (auto* collider = mesh->GetObject().Get<Collider>()) SetPhysicMaterial(*collider, {});
}

}  // namespace vehicle_view
