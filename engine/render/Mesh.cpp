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
  MakeRough();
}

void Mesh::ComputeNormals() {
  for (Vertex& vertex : vertices) vertex.normal = {};
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    Vertex& a = vertices[corners[i]];
    Vertex& b = vertices[corners[i + 1]];
    Vertex& c = vertices[corners[i + 2]];
    const Vec3 normal = Cross(b.position - a.position, c.position - a.position);  // longer for larger triangles
    for (Vertex* corner : {&a, &b, &c}) corner->normal += normal;
  }
  for (Vertex& vertex : vertices) vertex.normal = vertex.normal.Normalized();
}

void Mesh::MakeRough() {
  constexpr size_t kWorthIt = 60;     // triangles
  constexpr float kCells = 40;        // along the longest side
  constexpr float kSmallest = 0.07f;  // m; shadow maps show nothing finer
  roughCorners_.clear();
  if (corners.size() / 3 < kWorthIt) {
    rough_ = {0, static_cast<uint32_t>(corners.size())};
    return;
  }
  // Vertices that share a cell of a grid become one; triangles that lose a side by that are left out.
  const Vec3 size = bounds_.Size();
  const float cell = std::max(kSmallest, std::max({size.x, size.y, size.z}) / kCells);
  std::unordered_map<uint32_t, uint32_t> cells;
  std::vector<uint32_t> kept(vertices.size());
  for (uint32_t i = 0; i < vertices.size(); ++i) {
    const Vec3 place = (vertices[i].position - bounds_.low) / cell;
    const uint32_t key = static_cast<uint32_t>(place.x + 0.5f) | static_cast<uint32_t>(place.y + 0.5f) << 8 |
                         static_cast<uint32_t>(place.z + 0.5f) << 16;
    kept[i] = cells.emplace(key, i).first->second;
  }
  std::vector<std::array<uint32_t, 3>> triangles;
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    std::array<uint32_t, 3> triangle{kept[corners[i]], kept[corners[i + 1]], kept[corners[i + 2]]};
    std::rotate(triangle.begin(), std::min_element(triangle.begin(), triangle.end()), triangle.end());
    if (triangle[0] != triangle[1] && triangle[1] != triangle[2] && triangle[0] != triangle[2])
      triangles.push_back(triangle);
  }
  std::sort(triangles.begin(), triangles.end());
  triangles.erase(std::unique(triangles.begin(), triangles.end()), triangles.end());
  for (const auto& triangle : triangles) roughCorners_.insert(roughCorners_.end(), triangle.begin(), triangle.end());
  rough_ = {static_cast<uint32_t>(corners.size()), static_cast<uint32_t>(roughCorners_.size())};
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
    std::vector<uint32_t> all = corners;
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
