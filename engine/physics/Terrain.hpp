#pragma once
#include "engine/math/Color.hpp"
#include "engine/physics/Collider.hpp"

namespace engine {

/// One texture layer of a terrain.
struct TerrainLayer {
  std::string texture;
  Color average;            ///< the texture's average colour
  bool isReadable = false;  ///< whether the average is known
};

/// A heightmap terrain with a splat map of texture layers. Its origin is the corner with the lowest x and z.
class Terrain : public AssetBase {
 public:
  /// Loads a ".terrain" file. Layout, little-endian:
  ///
  ///     "TRN1"
  ///     int32    heightmap columns and rows, splat map columns and rows, layer count
  ///     float32  size in x, y and z (m)
  ///     layers   each: uint16 name length, name, float32 average r, g, b (negative if unknown)
  ///     uint16   heights, row by row along z; 65535 is the size in y
  ///     uint8    splat map, row by row, one weight per layer and cell
  static Asset<Terrain> Read(const std::string& bytes, Report& report, Resources& resources);
  static Asset<Terrain> Make(const Vec3& size, int columns, int rows, const std::vector<float>& heights);

  /// A layer's weight in one cell of the splat map, 0 to 1.
  float Weight(int row, int column, size_t layer) const {
    const size_t cell = static_cast<size_t>(row) * static_cast<size_t>(mapColumns) + static_cast<size_t>(column);
    return static_cast<float>(weights[cell * layers.size() + layer]) / 255;
  }

  Vec3 size;
  std::vector<TerrainLayer> layers;
  int mapColumns = 0;
  int mapRows = 0;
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
