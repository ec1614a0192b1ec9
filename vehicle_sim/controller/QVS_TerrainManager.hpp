#pragma once
#include "engine/physics/Terrain.hpp"
#include "vehicle_sim/controller/KitAssets.hpp"

namespace vehicle_sim {

/// Maps a terrain's splat map to surface types. Each texture has a physics material and a road or off-road layer;
/// missing entries are guessed from the texture's name and average colour.
class QVS_TerrainManager : public Component {
 public:
  FIELDS(QVS_TerrainManager)
  FIELD(std::vector<std::string>, physicMaterials);  ///< by texture
  FIELD(std::vector<int>, layers);

  void GetTerrainProps();
  int GetTerrainTextureIdx(const Vec3& worldPoint) const;
  std::string_view GetTerrainMaterial(const Vec3& worldPoint) const;  ///< empty when the texture has none
  int GetTerrainLayerIdx(const Vec3& worldPoint) const;               ///< -1 when it has none

  /// Returns an index into QVC_Resources::qvc_groundMaterial.
  static int ClassifyTexture(const TerrainLayer& texture);
  static std::string CalculateMaterial(const TerrainLayer& texture, const QVC_Resources& resources);
  static int CalculateLayer(const TerrainLayer& texture, const QVS_LayerManager& layers);

  /// Row and column of the splat map at a position relative to the terrain's corner.
  static std::pair<int, int> CellAt(const Terrain& terrain, const Vec3& localPosition);

  void Wake() override;  ///< adds the lookup that the AI's sensors use
  void Start() override { GetTerrainProps(); }

 private:
  const Terrain* GetTerrain() const;
};

}  // namespace vehicle_sim
