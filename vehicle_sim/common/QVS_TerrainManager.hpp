#pragma once
#include "engine/physics/Terrain.hpp"
#include "vehicle_sim/common/KitAssets.hpp"

namespace vehicle_sim {

/// Tells wheels which ground they stand on where a terrain is painted with several. Each texture counts as a ground and
/// as a road or off-road layer; those that the file doesn't name follow from the texture's name and colour.
class QVS_TerrainManager : public Component {
 public:
  FIELDS(QVS_TerrainManager)
  FIELD(std::vector<std::string>, physicMaterials);  ///< by texture
  FIELD(std::vector<int>, layers);

  void GetTerrainProps();
  int GetTerrainTextureIdx(const Vec3& worldPoint) const;
  std::string_view GetTerrainMaterial(const Vec3& worldPoint) const;  ///< empty when the texture has none
  int GetTerrainLayerIdx(const Vec3& worldPoint) const;               ///< -1 when it has none

  /// Number of a ground in the kit's list: 0 asphalt, 1 grass, 2 all else, 4 dirt, 5 concrete.
  static int ClassifyTexture(const TerrainLayer& texture);
  static std::string CalculateMaterial(const TerrainLayer& texture, const QVC_Resources& resources);
  static int CalculateLayer(const TerrainLayer& texture, const QVS_LayerManager& layers);

  /// Row and column of the paint map at a place, as seen from the terrain's corner.
  static std::pair<int, int> CellAt(const Terrain& terrain, const Vec3& place);

  void Wake() override;  ///< drivers' sensors get their own look-up
  void Start() override { GetTerrainProps(); }

 private:
  const Terrain* GetTerrain() const;
};

}  // namespace vehicle_sim
