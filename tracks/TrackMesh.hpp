#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/render/Mesh.hpp"

namespace tracks {

using engine::Mesh;

/// A mesh under construction, split into named chunks (for frustum culling) with one submesh per material.
class TrackMesh {
 public:
  struct Submesh {
    std::vector<Mesh::Vertex> vertices;
    std::vector<uint32_t> indices;
  };
  using Row = std::vector<Mesh::Vertex>;

  Submesh& Get(const std::string& chunk, const std::string& material) { return chunks_[chunk][material]; }
  /// Triangulates a grid of vertices. Seen from the front, later rows lie ahead and columns run to the right.
  void AddGrid(const std::string& chunk, const std::string& material, const std::vector<Row>& rows);
  void AddTriangle(const std::string& chunk, const std::string& material, const Mesh::Vertex (&vertices)[3]);

  /// Multiplies every vertex colour by a linear colour that depends on its position.
  void Tint(const std::function<engine::Vec3(const engine::Vec3&)>& tintAt);

  size_t Triangles() const;
  std::vector<std::string> ChunkNames() const;
  /// Unindexed: three positions per triangle.
  std::vector<engine::Vec3> TrianglePositions(const std::string& chunk) const;
  /// A GLB file with one node per chunk. Materials are only names: the paths of their files.
  std::string ToGlb(bool positionsOnly = false) const;

 private:
  std::map<std::string, std::map<std::string, Submesh>> chunks_;
};

engine::Pixel ToVertexColor(const engine::Vec3& light);  ///< from linear RGB

}  // namespace tracks
