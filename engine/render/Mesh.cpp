#include "engine/render/Mesh.hpp"

#include <algorithm>
#include <array>
#include <cstddef>
#include <unordered_map>
#include <utility>

namespace engine {

void Mesh::Bounds::Include(const Vec3& p) {
  low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
  high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
}

void Mesh::Changed() {
  changed_ = true;
  bounds_ = {};
  if (!vertices.empty()) bounds_ = {vertices[0].position, vertices[0].position};
  for (const Vertex& vertex : vertices) bounds_.Include(vertex.position);
  rough_.reset();
  roughCorners_.clear();
}

const Mesh::Submesh& Mesh::Rough() {
  if (!rough_) MakeRough();
  return *rough_;
}

void Mesh::ComputeNormals() {
  for (Vertex& vertex : vertices) vertex.normal = {};
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    Vertex& a = vertices[indices[i]];
    Vertex& b = vertices[indices[i + 1]];
    Vertex& c = vertices[indices[i + 2]];
    const Vec3 normal = Cross(b.position - a.position, c.position - a.position);  // longer for larger triangles
    for (Vertex* corner : {&a, &b, &c}) corner->normal += normal;
  }
  for (Vertex& vertex : vertices) vertex.normal = vertex.normal.Normalized();
}

void Mesh::MakeRough() {
  constexpr size_t kWorthIt = 60;     // triangles
  constexpr float kCells = 40;        // along the longest side
  constexpr float kSmallest = 0.11f;  // m; shadow maps show nothing finer
  constexpr float kLargest = 0.15f;   // m; or walls along a road would lose their height
  if (indices.size() / 3 < kWorthIt) {
    rough_ = Submesh{0, static_cast<uint32_t>(indices.size())};
    return;
  }
  // Vertices that share a cell of a grid become one; triangles that lose a side by that are left out.
  const Vec3 size = bounds_.Size();
  const float cell = std::clamp(std::max({size.x, size.y, size.z}) / kCells, kSmallest, kLargest);
  std::unordered_map<uint64_t, uint32_t> cells;
  std::vector<uint32_t> kept(vertices.size());
  for (uint32_t i = 0; i < vertices.size(); ++i) {
    const Vec3 place = (vertices[i].position - bounds_.low) / cell;
    const uint64_t key = static_cast<uint64_t>(place.x + 0.5f) | static_cast<uint64_t>(place.y + 0.5f) << 21 |
                         static_cast<uint64_t>(place.z + 0.5f) << 42;
    kept[i] = cells.emplace(key, i).first->second;
  }
  std::vector<std::array<uint32_t, 3>> triangles;
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    std::array<uint32_t, 3> triangle{kept[indices[i]], kept[indices[i + 1]], kept[indices[i + 2]]};
    std::sort(triangle.begin(), triangle.end());  // both sides throw shadows
    if (triangle[0] != triangle[1] && triangle[1] != triangle[2]) triangles.push_back(triangle);
  }
  std::sort(triangles.begin(), triangles.end());
  triangles.erase(std::unique(triangles.begin(), triangles.end()), triangles.end());
  for (const auto& triangle : triangles) roughCorners_.insert(roughCorners_.end(), triangle.begin(), triangle.end());
  rough_ = Submesh{static_cast<uint32_t>(indices.size()), static_cast<uint32_t>(roughCorners_.size())};
  changed_ = true;
}

const Geometry& Mesh::GetGeometry() {
  if (!geometry_) {
    static constexpr VertexField kFields[] = {{0, 3, offsetof(Vertex, position)},
                                              {1, 3, offsetof(Vertex, normal)},
                                              {2, 2, offsetof(Vertex, uv)},
                                              {3, 4, offsetof(Vertex, color), VertexField::kByte}};
    geometry_ = Geometry(kFields, sizeof(Vertex), Placement::kFields, sizeof(Placement));
    changed_ = true;
  }
  if (std::exchange(changed_, false)) {
    std::vector<uint32_t> all = indices;
    all.insert(all.end(), roughCorners_.begin(), roughCorners_.end());
    geometry_.SetVertices(vertices);
    geometry_.SetTriangles(all);
  }
  return geometry_;
}

const VertexField Placement::kFields[3] = {{4, 4, 0}, {5, 4, 16}, {6, 4, 32}};

Placement::Placement(const Pose& pose) {
  const Matrix all = Matrix::From(pose);
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 4; ++column) rows[row * 4 + column] = all.m[column * 4 + row];
}

}  // namespace engine
