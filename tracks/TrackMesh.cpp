/*
 * Collects triangles by chunk and material and writes them as a binary glTF file. AddGrid and
 * AddTriangle append to submeshes, Tint multiplies colours into the vertices gathered so far, and
 * ToGlb passes each chunk to a GlbWriter. The writer welds each submesh, appends its attributes
 * and indices to one buffer and builds the JSON lists alongside; Finish joins both and must come
 * last. Coordinates are mirrored only on the way out, so TrianglePositions still returns them as
 * they were added.
 */
#include "tracks/TrackMesh.hpp"

#include <array>
#include <bit>
#include <cstring>

#include "engine/math/Numbers.hpp"

namespace tracks {

using engine::Vec3;

namespace {

constexpr int kByte = 5120;
constexpr int kUnsignedByte = 5121;
constexpr int kUnsignedShort = 5123;
constexpr int kUnsignedInt = 5125;
constexpr int kFloat = 5126;

std::string JsonNumber(float value) {
  char text[32];
  // Nine significant digits restore a float exactly, so the bounds in the JSON match the positions
  // in the buffer.
  std::snprintf(text, sizeof text, "%.9g", static_cast<double>(value));
  return text;
}
std::string JsonNumber(size_t value) {
  return std::to_string(value);
}
// Nothing is escaped, so names must not contain quotes, backslashes or control characters.
std::string Quoted(const std::string& name) {
  return '"' + name + '"';
}

/// Writes binary glTF 2.0: one buffer, with a view and an accessor per attribute.
class GlbWriter {
 public:
  explicit GlbWriter(bool positionsOnly) : positionsOnly_(positionsOnly) {}

  // Appends `count` values to the buffer and returns their accessor's index. Each call adds one
  // view and one accessor, so `count_` numbers both. `more` is raw JSON and must start with a
  // comma unless empty. T is copied byte by byte and must have no padding or pointers.
  template <class T, class F>
  size_t Add(size_t count, const char* kind, int component, const std::string& more, const F& value) {
    while (data_.size() % 4) data_ += '\0';
    const size_t start = data_.size();
    data_.resize(start + count * sizeof(T));
    for (size_t i = 0; i < count; ++i) {
      const T one = value(i);
      std::memcpy(&data_[start + i * sizeof(T)], &one, sizeof one);
    }
    // Byte vectors are padded to four-byte alignment.
    const bool isPadded = std::string_view(kind) == "VEC3" && component == kByte;
    // Without the stride a reader would expect normals three bytes apart, but each takes four.
    List(views_, "{\"buffer\":0,\"byteOffset\":" + JsonNumber(start) +
                     ",\"byteLength\":" + JsonNumber(count * sizeof(T)) + (isPadded ? ",\"byteStride\":4" : "") + "}");
    List(accessors_, "{\"bufferView\":" + JsonNumber(count_) + ",\"componentType\":" + std::to_string(component) +
                         ",\"count\":" + JsonNumber(count) + ",\"type\":\"" + kind + "\"" + more + "}");
    return count_++;
  }

  size_t Material(const std::string& name) {
    // The size is read before the insertion, so a new name gets the index at which it joins
    // `materials_`.
    const auto [found, isNew] = materialNumbers_.emplace(name, materialNumbers_.size());
    if (isNew) List(materials_, "{\"name\":" + Quoted(name) + "}");
    return found->second;
  }

  void AddChunk(const std::string& name, const std::map<std::string, TrackMesh::Submesh>& parts) {
    std::string primitives;
    for (const auto& [material, part] : parts) {
      const auto [vertices, indices] = Weld(part);
      if (indices.empty()) continue;
      std::string attributes = "\"POSITION\":" + JsonNumber(AddPositions(vertices));
      if (!positionsOnly_) attributes += AddShadingAttributes(vertices);
      // Up to 65535 vertices the highest index is 65534, which fits 16 bits and avoids 65535, a
      // value that glTF reserves.
      const size_t accessor =
          vertices.size() < 65536
              ? Add<uint16_t>(indices.size(), "SCALAR", kUnsignedShort, "",
                              [&](size_t i) { return static_cast<uint16_t>(indices[i]); })
              : Add<uint32_t>(indices.size(), "SCALAR", kUnsignedInt, "", [&](size_t i) { return indices[i]; });
      List(primitives, "{\"attributes\":{" + attributes + "},\"indices\":" + JsonNumber(accessor) +
                           ",\"material\":" + JsonNumber(Material(material)) + "}");
    }
    // A glTF mesh needs at least one primitive, so a chunk without triangles gets neither mesh nor
    // node.
    if (primitives.empty()) return;
    List(meshes_, "{\"name\":" + Quoted(name) + ",\"primitives\":[" + primitives + "]}");
    // Mesh and node are added in pairs, so one counter serves as the index of both.
    List(nodes_, "{\"name\":" + Quoted(name) + ",\"mesh\":" + JsonNumber(nodeCount_) + "}");
    List(scene_, JsonNumber(nodeCount_++));
  }

  std::string Finish() {
    while (data_.size() % 4) data_ += '\0';
    std::string json = "{\"asset\":{\"version\":\"2.0\"},\"scene\":0,\"scenes\":[{\"nodes\":[" + scene_ +
                       "]}],\"nodes\":[" + nodes_ + "],\"meshes\":[" + meshes_ + "],\"materials\":[" + materials_ +
                       "],\"accessors\":[" + accessors_ + "],\"bufferViews\":[" + views_ +
                       "],\"buffers\":[{\"byteLength\":" + JsonNumber(data_.size()) + "}]}";
    while (json.size() % 4) json += ' ';
    std::string file = "glTF";
    const auto put = [&](size_t value) {
      const auto number = static_cast<uint32_t>(value);
      file.append(reinterpret_cast<const char*>(&number), 4);
    };
    put(2);
    // The total includes 12 bytes of file header and 8 for each of the two chunk headers. Both
    // chunks must have been padded to multiples of four by now, as their lengths are written here.
    put(28 + json.size() + data_.size());
    put(json.size());
    file += "JSON" + json;
    put(data_.size());
    // The explicit length keeps the zero byte, at which a plain literal would end.
    return file + std::string("BIN\0", 4) + data_;
  }

 private:
  /// Merges duplicate vertices, drops unused ones, and reverses the winding for glTF.
  std::pair<std::vector<Mesh::Vertex>, std::vector<uint32_t>> Weld(const TrackMesh::Submesh& part) const {
    std::vector<Mesh::Vertex> vertices;
    std::vector<uint32_t> indices;
    std::map<std::array<uint32_t, 9>, uint32_t> indexOf;
    // Mirroring x turns triangles inside out, so their second and third corners swap: indices 3,
    // 4, 5 are read as 3, 5, 4. Vertices that no index mentions are never copied.
    for (size_t i = 0; i < part.indices.size(); ++i) {
      constexpr size_t kReversedWinding[] = {0, 2, 1};
      Mesh::Vertex vertex = part.vertices[part.indices[i - i % 3 + kReversedWinding[i % 3]]];
      // With shading cleared, vertices that differ only in normal, uv or colour merge, such as the
      // three at a cube's corner.
      if (positionsOnly_) vertex = {vertex.position, {}, {}};
      static_assert(sizeof vertex == 36);
      // The key is the vertex's exact bits, nine words for 36 bytes, so even a tiny difference
      // keeps two vertices apart.
      const auto [found, isNew] =
          indexOf.emplace(std::bit_cast<std::array<uint32_t, 9>>(vertex), static_cast<uint32_t>(vertices.size()));
      if (isNew) vertices.push_back(vertex);
      indices.push_back(found->second);
    }
    return {vertices, indices};
  }

  // glTF is right-handed and its v runs down: mirror x, flip v.
  size_t AddPositions(const std::vector<Mesh::Vertex>& vertices) {
    struct Three {
      float x, y, z;
    };
    engine::Box bounds;
    for (const Mesh::Vertex& vertex : vertices) bounds.Include(vertex.position);
    const auto corner = [](const Vec3& v) {
      return "[" + JsonNumber(v.x) + "," + JsonNumber(v.y) + "," + JsonNumber(v.z) + "]";
    };
    // Negating x swaps its bounds: 2 to 5 becomes -5 to -2.
    return Add<Three>(vertices.size(), "VEC3", kFloat,
                      ",\"min\":" + corner({-bounds.high.x, bounds.low.y, bounds.low.z}) +
                          ",\"max\":" + corner({-bounds.low.x, bounds.high.y, bounds.high.z}),
                      [&](size_t i) {
                        const Vec3& p = vertices[i].position;
                        return Three{-p.x, p.y, p.z};
                      });
  }

  std::string AddShadingAttributes(const std::vector<Mesh::Vertex>& vertices) {
    struct Two {
      float x, y;
    };
    struct Bytes {
      int8_t x;
      int8_t y;
      int8_t z;
      int8_t none;
    };
    const size_t normals = Add<Bytes>(vertices.size(), "VEC3", kByte, ",\"normalized\":true", [&](size_t i) {
      // Normalized bytes are read back divided by 127, so components from -1 to 1 map to -127 to
      // 127.
      const auto byte = [](float f) { return static_cast<int8_t>(engine::RoundToInt(f * 127)); };
      const Vec3& n = vertices[i].normal;
      return Bytes{byte(-n.x), byte(n.y), byte(n.z), 0};
    });
    const size_t uvs = Add<Two>(vertices.size(), "VEC2", kFloat, "", [&](size_t i) {
      return Two{vertices[i].uv.x, 1 - vertices[i].uv.y};
    });
    const size_t colors = Add<engine::Pixel>(vertices.size(), "VEC4", kUnsignedByte, ",\"normalized\":true",
                                             [&](size_t i) { return vertices[i].color; });
    return ",\"NORMAL\":" + JsonNumber(normals) + ",\"TEXCOORD_0\":" + JsonNumber(uvs) +
           ",\"COLOR_0\":" + JsonNumber(colors);
  }

  static void List(std::string& list, const std::string& item) { list += (list.empty() ? "" : ",") + item; }

  std::string data_;
  std::string views_;
  std::string accessors_;
  std::string materials_;
  std::string meshes_;
  std::string nodes_;
  std::string scene_;
  std::map<std::string, size_t> materialNumbers_;
  size_t count_ = 0;
  size_t nodeCount_ = 0;
  const bool positionsOnly_;
};

}  // namespace

// Values outside 0 to 1 are clipped and the rest rounded: 0.5 becomes 128. Alpha is set to opaque.
engine::Pixel ToVertexColor(const Vec3& light) {
  const auto byte = [](float f) { return static_cast<uint8_t>(engine::Clamp01(f) * 255 + 0.5f); };
  return {byte(light.x), byte(light.y), byte(light.z), 255};
}

// Joins neighbouring rows with two triangles per cell. Every row must have as many vertices as the
// first, because indices step from row to row by that number. Fewer than two rows add nothing.
void TrackMesh::AddGrid(const std::string& chunk, const std::string& material, const std::vector<Row>& rows) {
  if (rows.size() < 2) return;
  Submesh& part = Get(chunk, material);
  const auto start = static_cast<uint32_t>(part.vertices.size());
  const auto columns = static_cast<uint32_t>(rows[0].size());
  for (const Row& row : rows) part.vertices.insert(part.vertices.end(), row.begin(), row.end());
  const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
    const Vec3 &p = part.vertices[a].position, &q = part.vertices[b].position, &r = part.vertices[c].position;
    // Skips triangles of almost no area, as arise where a strip narrows to zero width. Their
    // vertices stay until Weld leaves them out.
    if (Cross(q - p, r - p).SquaredLength() > 1e-8f) part.indices.insert(part.indices.end(), {a, b, c});
  };
  for (uint32_t row = 0; row + 1 < rows.size(); ++row)
    for (uint32_t column = 0; column + 1 < columns; ++column) {
      // With three columns, the first cell of a new submesh gives the triangles 0, 3, 1 and 1, 3,
      // 4.
      const uint32_t a = start + row * columns + column;
      const uint32_t forward = a + columns;
      add(a, forward, a + 1);
      add(a + 1, forward, forward + 1);
    }
}

void TrackMesh::AddTriangle(const std::string& chunk, const std::string& material, const Mesh::Vertex (&vertices)[3]) {
  Submesh& part = Get(chunk, material);
  for (const Mesh::Vertex& corner : vertices) {
    // The index is taken before the vertex is added, so it points at that vertex. Corners aren't
    // shared here; Weld merges equal ones.
    part.indices.push_back(static_cast<uint32_t>(part.vertices.size()));
    part.vertices.push_back(corner);
  }
}

void TrackMesh::Tint(const std::function<Vec3(const Vec3&)>& tintAt) {
  for (auto& [chunk, submeshes] : chunks_)
    for (auto& [material, submesh] : submeshes)
      for (Mesh::Vertex& vertex : submesh.vertices) {
        // Colours are bytes and ToVertexColor expects 0 to 1, hence the division: a tint of 0.5
        // turns 200 into 100. Tints multiply what is there, so a second call darkens or brightens
        // further.
        const Vec3 tint = tintAt(vertex.position) / 255;
        vertex.color = ToVertexColor({tint.x * vertex.color.r, tint.y * vertex.color.g, tint.z * vertex.color.b});
      }
}

size_t TrackMesh::Triangles() const {
  size_t count = 0;
  for (const auto& [chunk, parts] : chunks_)
    for (const auto& [material, part] : parts) count += part.indices.size() / 3;
  return count;
}

std::vector<std::string> TrackMesh::ChunkNames() const {
  std::vector<std::string> names;
  for (const auto& [name, parts] : chunks_) names.push_back(name);
  return names;
}

std::vector<Vec3> TrackMesh::TrianglePositions(const std::string& chunk) const {
  std::vector<Vec3> positions;
  const auto found = chunks_.find(chunk);
  if (found == chunks_.end()) return positions;
  // Each three positions form a triangle in the winding in which it was added, opposite to that in
  // the glTF file.
  for (const auto& [material, part] : found->second)
    for (const uint32_t corner : part.indices) positions.push_back(part.vertices[corner].position);
  return positions;
}

std::string TrackMesh::ToGlb(bool positionsOnly) const {
  GlbWriter writer(positionsOnly);
  for (const auto& [name, parts] : chunks_) writer.AddChunk(name, parts);
  return writer.Finish();
}

}  // namespace tracks
