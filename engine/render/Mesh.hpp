#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/Resources.hpp"
#include "engine/math/Box.hpp"
#include "engine/render/Picture.hpp"
#include "engine/render/gpu/Geometry.hpp"
#include "engine/render/gpu/Matrix.hpp"

namespace engine {

/// An indexed triangle mesh in metres. Front faces wind clockwise.
class Mesh : public AssetBase {
 public:
  struct Vertex {
    Vec3 position;
    Vec3 normal;
    Vec2 uv;                             ///< v points up
    Pixel color = {255, 255, 255, 255};  ///< linear, not sRGB; multiplies the material's colour
  };
  /// A range of `indices` that shares a material.
  struct Submesh {
    uint32_t first = 0;
    uint32_t count = 0;
  };

  std::string name;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> indices;
  std::vector<Submesh> submeshes;

  /// Call after editing vertices, indices or submeshes: updates the bounds and schedules the GPU upload.
  void Changed();
  void ComputeNormals();  ///< area-weighted smooth normals; call Changed afterwards
  const Box& GetBounds() const { return bounds_; }

  /// A simplified LOD of the whole mesh for the shadow pass, made by vertex clustering.
  const Submesh& ShadowLod();
  std::span<const uint32_t> IndicesOf(const Submesh& submesh) const;  ///< also of the shadow LOD
  const Geometry& GetGeometry();                                      ///< render thread only
  uint32_t Version() const { return version_; }                       ///< counts the calls of Changed

 private:
  void BuildShadowLod();
  Box bounds_;
  std::vector<uint32_t> shadowIndices_;
  std::optional<Submesh> shadowLod_;  ///< built lazily; terrain never needs one
  Geometry geometry_;
  bool dirty_ = true;
  uint32_t version_ = 0;
};

/// Per-instance data for instancing: the top three rows of the model matrix.
struct InstanceTransform {
  float rows[12];
  explicit InstanceTransform(const Pose& pose);
  /// The vertex in world space. Its normal is left for the shader to normalize.
  Mesh::Vertex Apply(Mesh::Vertex vertex) const;
  static const VertexAttribute kAttributes[3];
};

}  // namespace engine
