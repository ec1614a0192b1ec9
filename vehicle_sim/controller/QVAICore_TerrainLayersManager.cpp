/*
 * Finds what is painted on a terrain at a world point: the point selects a splat map cell, the
 * cell a texture, and the texture's index an entry in the neighbouring component's layer list. The
 * raceable check builds on that chain.
 */
#include "vehicle_sim/controller/QVAICore_TerrainLayersManager.hpp"

namespace vehicle_sim {

int QVAICore_TerrainLayersManager::GetTerrainTextureIdx(const Vec3& worldPoint) const {
  const auto* collider = GetObject().Get<TerrainCollider>();
  const Terrain* terrain = collider ? collider->terrain.get() : nullptr;
  if (!terrain || terrain->weights.empty()) return 0;
  const auto [row, column] = QVS_TerrainManager::CellAt(*terrain, worldPoint - GetObject().Position());
  // The first texture with any weight wins, not the strongest: weights of 0.1 and 0.9 give 0.
  for (size_t i = 0; i < terrain->layers.size(); ++i)
    if (terrain->Weight(row, column, i) > 0) return static_cast<int>(i);
  return 0;
}

int QVAICore_TerrainLayersManager::GetTerrainLayerIdx(const Vec3& worldPoint) const {
  const auto* ground = GetObject().Get<QVS_TerrainManager>();
  const auto index = static_cast<size_t>(GetTerrainTextureIdx(worldPoint));
  return ground && index < ground->layers.size() ? ground->layers[index] : -1;
}

bool QVAICore_TerrainLayersManager::CheckTerrainLayer(const RayHit& hit, const QVAICore_LayerManager& layers) {
  if (!hit.collider) return true;
  const Object& object = hit.collider->GetObject();
  if (object.layer != layers.layerTerrain || !object.Get<TerrainCollider>()) return true;
  const auto* terrain = object.Get<QVAICore_TerrainLayersManager>();
  // Terrain without this component counts as off-road, whereas a ray that hit nothing passes.
  if (!terrain) return false;
  const int layer = terrain->GetTerrainLayerIdx(hit.point);
  return layer == layers.layerRoad || layer == layers.layerCurb;
}

}  // namespace vehicle_sim
