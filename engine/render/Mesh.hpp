#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/Resources.hpp"
#include "engine/render/Picture.hpp"
#include "engine/render/gpu/Geometry.hpp"
#include "engine/render/gpu/Matrix.hpp"

namespace engine {

/// Corners of triangles, in metres. Seen from the front, a triangle's indices run clockwise.
class Mesh : public AssetBase {
 public:
  struct Vertex {
    Vec3 position, normal;
    Vec2 uv;                             ///< y up, as in pictures
    Pixel color = {255, 255, 255, 255};  ///< multiplies the material's colour; not curved for the eye, as light adds up
  };
  /// Triangles that share a material.
  struct Submesh {
    uint32_t first = 0, count = 0;  ///< indices
  };
  struct Bounds {
    Vec3 low, high;
    Vec3 Centre() const { return (low + high) / 2; }
    Vec3 Size() const { return high - low; }
    void Include(const Vec3& point);
  };

  std::string name;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  std::vector<Submesh> submeshes;

  /// After a change of vertices, indices or submeshes.
  void Changed();
  void ComputeNormals();  ///< smooth wherever triangles share a vertex; to be followed by Changed
  const Bounds& GetBounds() const { return bounds_; }

  /// All triangles in a rough form for shadows, which hide that.
  const Submesh& Rough();
  const Geometry& GetGeometry();  ///< only on the thread of the display

 private:
  void MakeRough();
  Bounds bounds_;
  std::vector<uint32_t> roughCorners_;
  std::optional<Submesh> rough_;  ///< made when first asked for: the land never is
  Geometry geometry_;
  bool changed_ = true;
};

/// Where one copy of a mesh stands, as the shaders take it.
struct Placement {
  float rows[12];
  explicit Placement(const Pose& pose);
  static const VertexField kFields[3];
};

}  // namespace engine
