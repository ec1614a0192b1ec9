/*
 * Turns the bytes of a heightmap file into a triangle mesh and gives its shape to a collider.
 * Terrain::Read takes the fields strictly in the file's order, as the reader only moves forward,
 * and then lets Make build the mesh from the heights. A runtime error on the way becomes an entry
 * in the report and a null asset.
 */
#include "engine/physics/Terrain.hpp"

#include <cstring>
#include <stdexcept>

namespace engine {

namespace {

/// Reads binary data sequentially; throws at the end of the input.
class BinaryReader {
 public:
  explicit BinaryReader(const std::string& bytes) : bytes_(bytes) {}

  template <class T>
  T Read() {
    T value;
    std::memcpy(&value, Advance(sizeof value), sizeof value);
    return value;
  }
  const char* Advance(size_t count) {
    // The offset never passes the size, so this subtraction can't wrap, while adding a huge count
    // to the offset could.
    if (count > bytes_.size() - offset_) throw std::runtime_error("unexpected end of file");
    offset_ += count;
    return bytes_.data() + offset_ - count;
  }

 private:
  const std::string& bytes_;
  size_t offset_ = 0;
};

int ReadCount(BinaryReader& reader, int minimum) {
  constexpr int kMaxCount = 8192;
  const auto count = reader.Read<int32_t>();
  if (count < minimum || count > kMaxCount) throw std::runtime_error("a dimension is out of range");
  return count;
}

}  // namespace

Asset<Terrain> Terrain::Read(const std::string& bytes, Report& report, Resources&) {
  try {
    BinaryReader reader(bytes);
    if (std::memcmp(reader.Advance(4), "TRN1", 4) != 0) throw std::runtime_error("not a terrain file");
    // Two columns and two rows are the least that enclose a cell; the splat map and the layer list
    // may be empty.
    const int columns = ReadCount(reader, 2);
    const int rows = ReadCount(reader, 2);
    const int mapColumns = ReadCount(reader, 0);
    const int mapRows = ReadCount(reader, 0);
    const int layerCount = ReadCount(reader, 0);
    const auto size = reader.Read<Vec3>();
    std::vector<TerrainLayer> layers(static_cast<size_t>(layerCount));
    for (TerrainLayer& layer : layers) {
      const auto length = reader.Read<uint16_t>();
      layer.texture.assign(reader.Advance(length), length);
      const auto colour = reader.Read<Vec3>();
      layer.average = {colour.x, colour.y, colour.z, 1};
      layer.isReadable = colour.x >= 0;
    }
    std::vector<float> heights(static_cast<size_t>(columns) * static_cast<size_t>(rows));
    // With a size.y of 100, a stored 13107 is a fifth of 65535 and becomes 20 m.
    for (float& height : heights) height = static_cast<float>(reader.Read<uint16_t>()) / 65535 * size.y;
    auto terrain = Make(size, columns, rows, heights);
    terrain->mapColumns = mapColumns;
    terrain->mapRows = mapRows;
    // A splat map of 2 by 3 cells with 4 layers takes 24 bytes. The layers are still needed here,
    // so they are moved out only afterwards.
    const size_t count = static_cast<size_t>(mapColumns) * static_cast<size_t>(mapRows) * layers.size();
    const char* weights = reader.Advance(count);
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
  const auto vertexAt = [&](int column, int row) {
    // Dividing by one less than the count puts the last vertex on the far border: 3 columns over
    // 10 m stand at 0, 5 and 10.
    return Vec3{size.x * static_cast<float>(column) / static_cast<float>(columns - 1),
                heights[static_cast<size_t>(row) * static_cast<size_t>(columns) + static_cast<size_t>(column)],
                size.z * static_cast<float>(row) / static_cast<float>(rows - 1)};
  };
  std::vector<Vec3> vertices;
  vertices.reserve(heights.size() * 6);
  for (int row = 0; row + 1 < rows; ++row)
    for (int column = 0; column + 1 < columns; ++column) {
      const Vec3 a = vertexAt(column, row);
      const Vec3 b = vertexAt(column, row + 1);
      const Vec3 c = vertexAt(column + 1, row);
      const Vec3 d = vertexAt(column + 1, row + 1);
      // Both triangles share the diagonal from b to c and are wound so that their normals point
      // up.
      vertices.insert(vertices.end(), {a, b, c, c, b, d});
    }
  terrain->mesh = CollisionMesh::Make(std::move(vertices));
  return terrain;
}

ColliderShape TerrainCollider::GetShape(const Vec3&) const {
  ColliderShape shape;
  shape.kind = ColliderShape::TriangleMesh;
  // Without a terrain the shape comes from a mesh that has no triangles.
  shape.triangleMesh = (terrain ? terrain->mesh : CollisionMesh::Make({}))->GetTriangleMesh("");
  return shape;
}

void TerrainCollider::Loaded() {
  if (terrain) terrain->mesh->GetTriangleMesh("");
}

}  // namespace engine
