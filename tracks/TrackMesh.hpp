#pragma once
#include <map>
#include <string>

#include "engine/render/Mesh.hpp"

namespace tracks {

using engine::Mesh;

/// Triangles by piece, which is drawn or left out as a whole, and by material.
class TrackMesh {
 public:
  struct Part {
    std::vector<Mesh::Vertex> vertices;
    std::vector<uint32_t> corners;
  };
  using Row = std::vector<Mesh::Vertex>;

  Part& Get(const std::string& piece, const std::string& material) { return pieces_[piece][material]; }
  /// Joins rows of equally many points. Seen from its front, the later row lies ahead and points run to the right.
  void AddSheet(const std::string& piece, const std::string& material, const std::vector<Row>& rows);
  void AddTriangle(const std::string& piece, const std::string& material, const Mesh::Vertex (&corners)[3]);

  size_t Triangles() const;
  std::vector<std::string> Pieces() const;
  /// Three for each triangle.
  std::vector<engine::Vec3> Corners(const std::string& piece) const;
  /// A GLB file with a node for each piece. Materials have only names: those of their files.
  std::string ToGlb(bool onlyPlaces = false) const;

 private:
  std::map<std::string, std::map<std::string, Part>> pieces_;
};

engine::Pixel ToPixel(const engine::Vec3& light);  ///< a colour of a vertex

}  // namespace tracks
