/*
 * Tells which surface lies under a world point of a terrain. The point selects a splat map cell,
 * the cell's topmost painted layer gives a texture index, and that index reads two parallel lists:
 * physics material names and collision layers. GetTerrainProps brings both lists to one entry per
 * texture; a lookup before that can find no entry and then gives an empty name or -1.
 */
#include "vehicle_sim/controller/QVS_TerrainManager.hpp"

#include "engine/core/Text.hpp"
#include "vehicle_sim/controller/QVAICore_TerrainLayersManager.hpp"

namespace vehicle_sim {

// The numbers are positions in qvc_groundMaterial, so changing one changes the material that is
// picked.
enum GroundIndex { kAsphaltGround = 0, kGrassGround = 1, kOtherGround = 2, kDirtGround = 4, kConcreteGround = 5 };

const Terrain* QVS_TerrainManager::GetTerrain() const {
  const auto* collider = GetObject().Get<TerrainCollider>();
  return collider ? collider->terrain.get() : nullptr;
}

void QVS_TerrainManager::GetTerrainProps() {
  const Terrain* terrain = GetTerrain();
  const KitAssets kit(GetWorld().Get<Resources>());
  if (!terrain) return;
  const size_t count = terrain->layers.size();
  // Surplus entries are cut and only missing ones are computed, so values set beforehand survive
  // and a repeated call changes nothing. With 2 entries for 5 textures, textures 2 to 4 are
  // classified.
  physicMaterials.resize(std::min(physicMaterials.size(), count));
  layers.resize(std::min(layers.size(), count));
  while (physicMaterials.size() < count)
    physicMaterials.push_back(CalculateMaterial(terrain->layers[physicMaterials.size()], *kit.resources));
  while (layers.size() < count) layers.push_back(CalculateLayer(terrain->layers[layers.size()], *kit.layers));
}

void QVS_TerrainManager::Wake() {
  GetObject().GetOrAdd<QVAICore_TerrainLayersManager>();
}

std::pair<int, int> QVS_TerrainManager::CellAt(const Terrain& terrain, const Vec3& localPosition) {
  const auto cell = [](float fraction, int cells) {
    // The clamp gives points outside the terrain a border cell. With 4 cells, a fraction of 0.6
    // gives cell 2, and 1.0 gives 4, which becomes 3.
    return std::clamp(static_cast<int>(fraction * static_cast<float>(cells)), 0, cells - 1);
  };
  return {cell(localPosition.z / terrain.size.z, terrain.mapRows),
          cell(localPosition.x / terrain.size.x, terrain.mapColumns)};
}

int QVS_TerrainManager::GetTerrainTextureIdx(const Vec3& worldPoint) const {
  const Terrain* terrain = GetTerrain();
  if (!terrain || terrain->layers.empty() || terrain->weights.empty()) return 0;
  // Only the position is subtracted, so the terrain's rotation plays no part.
  const auto [row, column] = CellAt(*terrain, worldPoint - GetObject().Position());
  size_t top = terrain->layers.size() - 1;  // later layers cover earlier ones
  while (top > 0 && terrain->Weight(row, column, top) <= 0) --top;
  return static_cast<int>(top);
}

std::string_view QVS_TerrainManager::GetTerrainMaterial(const Vec3& worldPoint) const {
  const auto index = static_cast<size_t>(GetTerrainTextureIdx(worldPoint));
  return index < physicMaterials.size() ? physicMaterials[index] : std::string_view();
}

int QVS_TerrainManager::GetTerrainLayerIdx(const Vec3& worldPoint) const {
  const auto index = static_cast<size_t>(GetTerrainTextureIdx(worldPoint));
  return index < layers.size() ? layers[index] : -1;
}

int QVS_TerrainManager::ClassifyTexture(const TerrainLayer& texture) {
  const std::string name = engine::ToLower(texture.texture);
  const auto has = [&](const char* word) { return name.find(word) != std::string::npos; };
  const auto [r, g, b, a] = texture.isReadable ? texture.average : Color{-1, -1, -1, 1};
  const auto isNear = [r = r, g = g, b = b](float red, float green, float blue) {
    // Just under 0.1, yet a grey of 0.4 is near both 0.45 and 0.35; asphalt is tested first and
    // wins.
    constexpr float kTolerance = 0.0999f;
    return std::abs(r - red) < kTolerance && std::abs(g - green) < kTolerance && std::abs(b - blue) < kTolerance;
  };
  if (!has("dirt") && !has("rock") && !has("grass") && !has("stone") && (has("asphalt") || isNear(0.45f, 0.45f, 0.45f)))
    return kAsphaltGround;
  const bool isGreen = texture.isReadable && b < 0.55f && g > 0.5f && r < 0.55f;
  // Grass and dirt exclude each other by name: a texture called grass_dirt passes neither test and
  // ends as concrete or other ground.
  if (!has("dirt") && (has("grass") || isGreen)) return kGrassGround;
  if (!has("grass") && (has("dirt") || isNear(0.75f, 0.65f, 0.5f))) return kDirtGround;
  if (has("concrete") || isNear(0.35f, 0.35f, 0.35f)) return kConcreteGround;
  return kOtherGround;
}

std::string QVS_TerrainManager::CalculateMaterial(const TerrainLayer& texture, const QVC_Resources& resources) {
  const auto ground = static_cast<size_t>(ClassifyTexture(texture));
  return ground < resources.qvc_groundMaterial.size() ? resources.qvc_groundMaterial[ground].physicMaterial
                                                      : std::string();
}

int QVS_TerrainManager::CalculateLayer(const TerrainLayer& texture, const QVS_LayerManager& layers) {
  const int ground = ClassifyTexture(texture);
  return ground == kAsphaltGround || ground == kConcreteGround ? layers.layerRoad : layers.layerOffroad;
}

}  // namespace vehicle_sim
