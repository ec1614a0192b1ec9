/*
 * Keeps a mesh's derived data in step with its editable arrays. Changed refreshes the bounds and
 * drops the shadow LOD, which ShadowLod rebuilds on demand from those bounds. GetGeometry uploads
 * lazily, with the shadow indices appended to the normal ones, so both LODs share one set of
 * vertices and one index list. InstanceTransform packs a pose for instanced drawing, or applies it
 * on the CPU.
 */
#include "engine/render/Mesh.hpp"

#include <algorithm>
#include <array>
#include <cstddef>
#include <unordered_map>
#include <utility>

namespace engine {

void Mesh::Changed() {
  ++version_;
  dirty_ = true;
  bounds_ = {};
  for (const Vertex& vertex : vertices) bounds_.Include(vertex.position);
  shadowLod_.reset();
  shadowIndices_.clear();
}

// The returned range holds until the next Changed. Building it can add indices and mark the mesh
// dirty, so call this before GetGeometry when drawing with it.
const Mesh::Submesh& Mesh::ShadowLod() {
  if (!shadowLod_) BuildShadowLod();
  return *shadowLod_;
}

std::span<const uint32_t> Mesh::IndicesOf(const Submesh& submesh) const {
  // Shadow ranges count on from the end of `indices`: with 300 indices, a `first` of 300 is
  // element 0 of `shadowIndices_`.
  if (submesh.first < indices.size()) return std::span(indices).subspan(submesh.first, submesh.count);
  return std::span(shadowIndices_).subspan(submesh.first - indices.size(), submesh.count);
}

void Mesh::ComputeNormals() {
  for (Vertex& vertex : vertices) vertex.normal = {};
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    Vertex& a = vertices[indices[i]];
    Vertex& b = vertices[indices[i + 1]];
    Vertex& c = vertices[indices[i + 2]];
    const Vec3 normal = Cross(b.position - a.position, c.position - a.position);  // length is proportional to area
    // Smoothing works only across triangles that share an index, so vertices duplicated at one
    // position keep a hard edge.
    for (Vertex* vertex : {&a, &b, &c}) vertex->normal += normal;
  }
  for (Vertex& vertex : vertices) vertex.normal = vertex.normal.Normalized();
}

void Mesh::BuildShadowLod() {
  constexpr size_t kMinTriangles = 60;
  constexpr float kCellCount = 40;       // along the longest side
  constexpr float kMinCellSize = 0.11f;  // m; about one shadow map texel
  constexpr float kMaxCellSize = 0.15f;  // m; larger cells would flatten roadside walls
  // Below 60 triangles the LOD is the full index range, which needs no new upload.
  if (indices.size() / 3 < kMinTriangles) {
    shadowLod_ = Submesh{0, static_cast<uint32_t>(indices.size())};
    return;
  }
  // Merge all vertices of a grid cell into one, then drop degenerate and duplicate triangles.
  const Vec3 size = bounds_.Size();
  // A longest side of 5 m gives cells of 0.125 m; 10 m would give 0.25 m and is held to 0.15 m.
  const float cellSize = std::clamp(std::max({size.x, size.y, size.z}) / kCellCount, kMinCellSize, kMaxCellSize);
  std::unordered_map<uint64_t, uint32_t> cells;
  std::vector<uint32_t> remap(vertices.size());
  for (uint32_t i = 0; i < vertices.size(); ++i) {
    const Vec3 gridPosition = (vertices[i].position - bounds_.low) / cellSize;
    // Rounds to the nearest grid point, with 21 bits per axis. The bounds must be current: a
    // vertex below `low` could give a negative number, which doesn't convert to unsigned.
    const uint64_t key = static_cast<uint64_t>(gridPosition.x + 0.5f) |
                         static_cast<uint64_t>(gridPosition.y + 0.5f) << 21 |
                         static_cast<uint64_t>(gridPosition.z + 0.5f) << 42;
    // emplace keeps the first vertex of a cell, so its index stands for all later ones.
    remap[i] = cells.emplace(key, i).first->second;
  }
  std::vector<std::array<uint32_t, 3>> triangles;
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    std::array<uint32_t, 3> triangle{remap[indices[i]], remap[indices[i + 1]], remap[indices[i + 2]]};
    std::sort(triangle.begin(), triangle.end());  // winding doesn't matter: shadows are two-sided
    // After sorting, equal corners are neighbours, so two comparisons find every degenerate
    // triangle.
    if (triangle[0] != triangle[1] && triangle[1] != triangle[2]) triangles.push_back(triangle);
  }
  std::sort(triangles.begin(), triangles.end());
  triangles.erase(std::unique(triangles.begin(), triangles.end()), triangles.end());
  for (const auto& triangle : triangles) shadowIndices_.insert(shadowIndices_.end(), triangle.begin(), triangle.end());
  shadowLod_ = Submesh{static_cast<uint32_t>(indices.size()), static_cast<uint32_t>(shadowIndices_.size())};
  dirty_ = true;
}

const Geometry& Mesh::GetGeometry() {
  if (!geometry_) {
    static constexpr VertexAttribute kAttributes[] = {{0, 3, offsetof(Vertex, position)},
                                                      {1, 3, offsetof(Vertex, normal)},
                                                      {2, 2, offsetof(Vertex, uv)},
                                                      {3, 4, offsetof(Vertex, color), VertexAttribute::kByte}};
    geometry_ = Geometry(kAttributes, sizeof(Vertex), InstanceTransform::kAttributes, sizeof(InstanceTransform));
    dirty_ = true;
  }
  if (std::exchange(dirty_, false)) {
    std::vector<uint32_t> allIndices = indices;
    allIndices.insert(allIndices.end(), shadowIndices_.begin(), shadowIndices_.end());
    geometry_.SetVertices(vertices);
    geometry_.SetIndices(allIndices);
  }
  return geometry_;
}

const VertexAttribute InstanceTransform::kAttributes[3] = {{4, 4, 0}, {5, 4, 16}, {6, 4, 32}};

InstanceTransform::InstanceTransform(const Pose& pose) {
  const Matrix matrix = Matrix::From(pose);
  // The matrix is stored by columns, so this transposes it; the translation lands in rows[3],
  // rows[7] and rows[11].
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 4; ++column) rows[row * 4 + column] = matrix.m[column * 4 + row];
}

Mesh::Vertex InstanceTransform::Apply(Mesh::Vertex vertex) const {
  const auto linear = [m = rows](const Vec3& v) {
    return Vec3{Dot({m[0], m[1], m[2]}, v), Dot({m[4], m[5], m[6]}, v), Dot({m[8], m[9], m[10]}, v)};
  };
  vertex.position = linear(vertex.position) + Vec3{rows[3], rows[7], rows[11]};
  vertex.normal = linear(vertex.normal);
  return vertex;
}

}  // namespace engine
