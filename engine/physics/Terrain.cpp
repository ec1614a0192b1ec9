#include "engine/physics/Terrain.hpp"

#include <cstring>
#include <stdexcept>

namespace engine {

namespace {

/// Takes numbers and texts from the front of some bytes; throws when they are too few.
class Cursor {
 public:
  explicit Cursor(const std::string& bytes) : bytes_(bytes) {}

  template <class T>
  T Take() {
    T value;
    std::memcpy(&value, Advance(sizeof value), sizeof value);
    return value;
  }
  const char* Advance(size_t count) {
    if (count > bytes_.size() - at_) throw std::runtime_error("it ends too early");
    at_ += count;
    return bytes_.data() + at_ - count;
  }

 private:
  const std::string& bytes_;
  size_t at_ = 0;
};

int TakeCount(Cursor& cursor, int least) {
  const auto count = cursor.Take<int32_t>();
  if (count < least || count > 8192) throw std::runtime_error("its numbers are damaged");
  return count;
}

}  // namespace

Asset<Terrain> Terrain::Read(const std::string& bytes, Report& report, Resources&) {
  try {
    Cursor cursor(bytes);
    if (std::memcmp(cursor.Advance(4), "TRN1", 4) != 0) throw std::runtime_error("it is no terrain");
    const int columns = TakeCount(cursor, 2), rows = TakeCount(cursor, 2);
    const int mapColumns = TakeCount(cursor, 0), mapRows = TakeCount(cursor, 0), layerCount = TakeCount(cursor, 0);
    const auto size = cursor.Take<Vec3>();
    std::vector<TerrainLayer> layers(static_cast<size_t>(layerCount));
    for (TerrainLayer& layer : layers) {
      const auto length = cursor.Take<uint16_t>();
      layer.texture.assign(cursor.Advance(length), length);
      const auto colour = cursor.Take<Vec3>();
      layer.average = {colour.x, colour.y, colour.z, 1};
      layer.isReadable = colour.x >= 0;
    }
    std::vector<float> heights(static_cast<size_t>(columns) * static_cast<size_t>(rows));
    for (float& height : heights) height = static_cast<float>(cursor.Take<uint16_t>()) / 65535 * size.y;
    auto terrain = Make(size, columns, rows, heights);
    terrain->mapColumns = mapColumns;
    terrain->mapRows = mapRows;
    const size_t count = static_cast<size_t>(mapColumns) * static_cast<size_t>(mapRows) * layers.size();
    const char* weights = cursor.Advance(count);
    terrain->weights.assign(weights, weights + count);
    terrain->layers = std::move(layers);
    return terrain;
  } catch (const std::runtime_error& error) {
    report.Add(0, error.what());
    return nullptr;
  }
}

Asset<Terrain> Terrain::Make(const Vec3& size, int columns, int rows, const std::vector<float>& heights) {
  auto terrain = std::make_shared<Terrain>();
  terrain->size = size;
  const auto at = [&](int column, int row) {
    return Vec3{size.x * static_cast<float>(column) / static_cast<float>(columns - 1),
                heights[static_cast<size_t>(row) * static_cast<size_t>(columns) + static_cast<size_t>(column)],
                size.z * static_cast<float>(row) / static_cast<float>(rows - 1)};
  };
  std::vector<Vec3> corners;
  corners.reserve(heights.size() * 6);
  for (int row = 0; row + 1 < rows; ++row)
    for (int column = 0; column + 1 < columns; ++column) {
      const Vec3 a = at(column, row), b = at(column, row + 1), c = at(column + 1, row), d = at(column + 1, row + 1);
      corners.insert(corners.end(), {a, b, c, c, b, d});
    }
  terrain->mesh = CollisionMesh::Make(std::move(corners));
  return terrain;
}

ColliderShape TerrainCollider::GetShape(const Vec3&) const {
  ColliderShape shape;
  shape.kind = ColliderShape::Surface;
  shape.surface = (terrain ? terrain->mesh : CollisionMesh::Make({}))->GetSurface("");
  return shape;
}

void TerrainCollider::Loaded() {
  if (terrain) terrain->mesh->GetSurface("");
}

}  // namespace engine
