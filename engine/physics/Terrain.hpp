#pragma once
#include "engine/math/Color.hpp"
#include "engine/physics/Collider.hpp"

namespace engine {

/// One texture that a terrain is painted with.
struct TerrainLayer {
  std::string texture;
  Color average;            ///< of its pixels
  bool isReadable = false;  ///< whether the average is known
};

/// Land as a grid of heights, painted with several layers. Its object marks the corner with the least x and z.
class Terrain : public AssetBase {
 public:
  /// Of a ".terrain" file: "TRN1"; columns and rows of heights, columns and rows of the paint map, and number of layers
  /// (32-bit whole numbers); size in x, y and z (floats, m); for each layer the length of its name (16 bits), the name
  /// and its average red, green and blue (floats, below 0 when unknown); the heights, row by row towards z, as shares
  /// of the size in 65535ths (16 bits); the paint map, row by row, with a byte for each layer. All little-endian.
  static Asset<Terrain> Read(const std::string& bytes, Report& report, Resources& resources);
  static Asset<Terrain> Make(const Vec3& size, int columns, int rows, const std::vector<float>& heights);

  /// How strongly a layer is painted on a cell of the map, 0 to 1.
  float Weight(int row, int column, size_t layer) const {
    const size_t cell = static_cast<size_t>(row) * static_cast<size_t>(mapColumns) + static_cast<size_t>(column);
    return static_cast<float>(weights[cell * layers.size() + layer]) / 255;
  }

  Vec3 size;
  std::vector<TerrainLayer> layers;
  int mapColumns = 0, mapRows = 0;
  std::vector<uint8_t> weights;
  Asset<CollisionMesh> mesh;
};

class TerrainCollider : public Collider {
 public:
  FIELDS_FROM(TerrainCollider, Collider)
  FIELD(Asset<Terrain>, terrain);
  ColliderShape GetShape(const Vec3& scale) const override;
  void Loaded() override;
};

}  // namespace engine
