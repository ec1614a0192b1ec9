#include "tracks/TrackMesh.hpp"

#include <array>
#include <bit>
#include <cstring>

#include "engine/math/Numbers.hpp"

namespace tracks {

using engine::Vec3;

namespace {

constexpr int kByte = 5120, kUnsignedByte = 5121, kUnsignedShort = 5123, kUnsignedInt = 5125, kFloat = 5126;

std::string Number(float value) {
  char text[32];
  std::snprintf(text, sizeof text, "%.9g", static_cast<double>(value));
  return text;
}
std::string Number(size_t value) {
  return std::to_string(value);
}
std::string Quoted(const std::string& name) {
  return '"' + name + '"';
}

/// Puts a file together: binary data, and lists of what lies where in it.
class GlbWriter {
 public:
  explicit GlbWriter(bool onlyPlaces) : onlyPlaces_(onlyPlaces) {}

  template <class T, class F>
  size_t Add(size_t count, const char* kind, int component, const std::string& more, const F& value) {
    while (data_.size() % 4) data_ += '\0';
    const size_t start = data_.size();
    data_.resize(start + count * sizeof(T));
    for (size_t i = 0; i < count; ++i) {
      const T one = value(i);
      std::memcpy(&data_[start + i * sizeof(T)], &one, sizeof one);
    }
    // A row of three bytes has a fourth one, so that rows begin at whole words.
    const bool isPadded = std::string_view(kind) == "VEC3" && component == kByte;
    List(views_, "{\"buffer\":0,\"byteOffset\":" + Number(start) + ",\"byteLength\":" + Number(count * sizeof(T)) +
                     (isPadded ? ",\"byteStride\":4" : "") + "}");
    List(accessors_, "{\"bufferView\":" + Number(count_) + ",\"componentType\":" + std::to_string(component) +
                         ",\"count\":" + Number(count) + ",\"type\":\"" + kind + "\"" + more + "}");
    return count_++;
  }

  size_t Material(const std::string& name) {
    const auto [found, isNew] = materialNumbers_.emplace(name, materialNumbers_.size());
    if (isNew) List(materials_, "{\"name\":" + Quoted(name) + "}");
    return found->second;
  }

  void AddPiece(const std::string& name, const std::map<std::string, TrackMesh::Part>& parts) {
    std::string primitives;
    for (const auto& [material, part] : parts) {
      const auto [vertices, corners] = Tidy(part);
      if (corners.empty()) continue;
      std::string attributes = "\"POSITION\":" + Number(AddPlaces(vertices));
      if (!onlyPlaces_) attributes += AddLooks(vertices);
      const size_t numbers =
          vertices.size() < 65536
              ? Add<uint16_t>(corners.size(), "SCALAR", kUnsignedShort, "",
                              [&](size_t i) { return static_cast<uint16_t>(corners[i]); })
              : Add<uint32_t>(corners.size(), "SCALAR", kUnsignedInt, "", [&](size_t i) { return corners[i]; });
      List(primitives, "{\"attributes\":{" + attributes + "},\"indices\":" + Number(numbers) +
                           ",\"material\":" + Number(Material(material)) + "}");
    }
    if (primitives.empty()) return;
    List(meshes_, "{\"name\":" + Quoted(name) + ",\"primitives\":[" + primitives + "]}");
    List(nodes_, "{\"name\":" + Quoted(name) + ",\"mesh\":" + Number(nodeCount_) + "}");
    List(scene_, Number(nodeCount_++));
  }

  std::string Finish() {
    while (data_.size() % 4) data_ += '\0';
    std::string json = "{\"asset\":{\"version\":\"2.0\"},\"scene\":0,\"scenes\":[{\"nodes\":[" + scene_ +
                       "]}],\"nodes\":[" + nodes_ + "],\"meshes\":[" + meshes_ + "],\"materials\":[" + materials_ +
                       "],\"accessors\":[" + accessors_ + "],\"bufferViews\":[" + views_ +
                       "],\"buffers\":[{\"byteLength\":" + Number(data_.size()) + "}]}";
    while (json.size() % 4) json += ' ';
    std::string file = "glTF";
    const auto put = [&](size_t value) {
      const auto number = static_cast<uint32_t>(value);
      file.append(reinterpret_cast<const char*>(&number), 4);
    };
    put(2);
    put(28 + json.size() + data_.size());
    put(json.size());
    file += "JSON" + json;
    put(data_.size());
    return file + std::string("BIN\0", 4) + data_;
  }

 private:
  /// Without vertices that no triangle uses or that stand there twice, and turned round as files are.
  std::pair<std::vector<Mesh::Vertex>, std::vector<uint32_t>> Tidy(const TrackMesh::Part& part) const {
    std::vector<Mesh::Vertex> vertices;
    std::vector<uint32_t> corners;
    std::map<std::array<uint32_t, 9>, uint32_t> numbers;
    for (size_t i = 0; i < part.corners.size(); ++i) {
      Mesh::Vertex vertex = part.vertices[part.corners[i % 3 == 0 ? i : i % 3 == 1 ? i + 1 : i - 1]];
      if (onlyPlaces_) vertex = {vertex.position, {}, {}};
      static_assert(sizeof vertex == 36);
      const auto [found, isNew] =
          numbers.emplace(std::bit_cast<std::array<uint32_t, 9>>(vertex), static_cast<uint32_t>(vertices.size()));
      if (isNew) vertices.push_back(vertex);
      corners.push_back(found->second);
    }
    return {vertices, corners};
  }

  // Files count x to the left, and v down.
  size_t AddPlaces(const std::vector<Mesh::Vertex>& vertices) {
    struct Three {
      float x, y, z;
    };
    engine::Mesh::Bounds bounds{vertices[0].position, vertices[0].position};
    for (const Mesh::Vertex& vertex : vertices) bounds.Include(vertex.position);
    const auto corner = [](const Vec3& v) { return "[" + Number(v.x) + "," + Number(v.y) + "," + Number(v.z) + "]"; };
    return Add<Three>(vertices.size(), "VEC3", kFloat,
                      ",\"min\":" + corner({-bounds.high.x, bounds.low.y, bounds.low.z}) +
                          ",\"max\":" + corner({-bounds.low.x, bounds.high.y, bounds.high.z}),
                      [&](size_t i) {
                        const Vec3& p = vertices[i].position;
                        return Three{-p.x, p.y, p.z};
                      });
  }

  std::string AddLooks(const std::vector<Mesh::Vertex>& vertices) {
    struct Two {
      float x, y;
    };
    struct Bytes {
      int8_t x, y, z, none;
    };
    const size_t normals = Add<Bytes>(vertices.size(), "VEC3", kByte, ",\"normalized\":true", [&](size_t i) {
      const auto byte = [](float f) { return static_cast<int8_t>(engine::RoundToInt(f * 127)); };
      const Vec3& n = vertices[i].normal;
      return Bytes{byte(-n.x), byte(n.y), byte(n.z), 0};
    });
    const size_t uvs = Add<Two>(vertices.size(), "VEC2", kFloat, "", [&](size_t i) {
      return Two{vertices[i].uv.x, 1 - vertices[i].uv.y};
    });
    const size_t colors = Add<engine::Pixel>(vertices.size(), "VEC4", kUnsignedByte, ",\"normalized\":true",
                                             [&](size_t i) { return vertices[i].color; });
    return ",\"NORMAL\":" + Number(normals) + ",\"TEXCOORD_0\":" + Number(uvs) + ",\"COLOR_0\":" + Number(colors);
  }

  static void List(std::string& list, const std::string& item) { list += (list.empty() ? "" : ",") + item; }

  std::string data_, views_, accessors_, materials_, meshes_, nodes_, scene_;
  std::map<std::string, size_t> materialNumbers_;
  size_t count_ = 0, nodeCount_ = 0;
  const bool onlyPlaces_;
};

}  // namespace

engine::Pixel ToPixel(const Vec3& light) {
  const auto byte = [](float f) { return static_cast<uint8_t>(engine::Clamp01(f) * 255 + 0.5f); };
  return {byte(light.x), byte(light.y), byte(light.z), 255};
}

void TrackMesh::AddSheet(const std::string& piece, const std::string& material, const std::vector<Row>& rows) {
  if (rows.size() < 2) return;
  Part& part = Get(piece, material);
  const auto start = static_cast<uint32_t>(part.vertices.size()), columns = static_cast<uint32_t>(rows[0].size());
  for (const Row& row : rows) part.vertices.insert(part.vertices.end(), row.begin(), row.end());
  const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
    const Vec3 &p = part.vertices[a].position, &q = part.vertices[b].position, &r = part.vertices[c].position;
    if (Cross(q - p, r - p).SquaredLength() > 1e-8f) part.corners.insert(part.corners.end(), {a, b, c});
  };
  for (uint32_t row = 0; row + 1 < rows.size(); ++row)
    for (uint32_t column = 0; column + 1 < columns; ++column) {
      const uint32_t a = start + row * columns + column, ahead = a + columns;
      add(a, ahead, a + 1);
      add(a + 1, ahead, ahead + 1);
    }
}

void TrackMesh::AddTriangle(const std::string& piece, const std::string& material, const Mesh::Vertex (&corners)[3]) {
  Part& part = Get(piece, material);
  for (const Mesh::Vertex& corner : corners) {
    part.corners.push_back(static_cast<uint32_t>(part.vertices.size()));
    part.vertices.push_back(corner);
  }
}

size_t TrackMesh::Triangles() const {
  size_t count = 0;
  for (const auto& [piece, parts] : pieces_)
    for (const auto& [material, part] : parts) count += part.corners.size() / 3;
  return count;
}

std::vector<std::string> TrackMesh::Pieces() const {
  std::vector<std::string> names;
  for (const auto& [name, parts] : pieces_) names.push_back(name);
  return names;
}

std::vector<Vec3> TrackMesh::Corners(const std::string& piece) const {
  std::vector<Vec3> corners;
  const auto found = pieces_.find(piece);
  if (found == pieces_.end()) return corners;
  for (const auto& [material, part] : found->second)
    for (const uint32_t corner : part.corners) corners.push_back(part.vertices[corner].position);
  return corners;
}

std::string TrackMesh::ToGlb(bool onlyPlaces) const {
  GlbWriter writer(onlyPlaces);
  for (const auto& [name, parts] : pieces_) writer.AddPiece(name, parts);
  return writer.Finish();
}

}  // namespace tracks
