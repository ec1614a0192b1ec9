#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Value.hpp"
#include "engine/math/Quat.hpp"

namespace engine {

/// The default scene of a binary glTF 2.0 file, parsed with tinygltf and validated. Rendering and physics both build
/// their meshes from this. glTF is right-handed, so x is mirrored and the winding order reversed.
///
/// Indices into `nodes`, `meshes`, `materials` and `images` are either valid or -1.
struct GlbFile {
  /// An indexed triangle list with one material. Each optional attribute is empty or has one entry per position.
  struct Primitive {
    std::vector<Vec3> positions;
    std::vector<Vec3> normals;
    std::vector<Vec2> uvs;                       ///< v points up
    std::vector<std::array<uint8_t, 4>> colors;  ///< linear RGBA
    std::vector<uint32_t> indices;
    int material = -1;
  };

  struct Mesh {
    std::string name;
    std::vector<Primitive> primitives;
  };

  /// glTF's metallic-roughness material. Colours are linear, not sRGB.
  struct Material {
    std::string name;
    std::array<float, 4> baseColor = {1, 1, 1, 1};
    int baseColorImage = -1;
    int metallicRoughnessImage = -1;
    float metallic = 1;
    float roughness = 1;
    float clearCoat = 0;
    Vec3 emission;  ///< includes the emissive strength
    bool alphaBlend = false;
    float alphaCutoff = 0;  ///< 0 without alpha testing
  };

  using Matrix = std::array<double, 16>;  ///< column-major, in glTF's coordinate system

  struct Node {
    std::string name;
    int parent = -1;
    int mesh = -1;
    Pose pose;  ///< relative to the parent; decomposed if the file gives a matrix
    Matrix modelMatrix = {};

    /// Applies this node's and its ancestors' transforms, in double precision.
    Vec3 ToModelSpace(const Vec3& point) const;
  };

  std::vector<Node> nodes;   ///< in depth-first order, parents before children
  std::vector<Mesh> meshes;  ///< those that the scene uses
  std::vector<Material> materials;
  std::vector<std::string> images;  ///< still encoded as PNG or JPEG

  /// Returns nullopt and reports the reason if the file is invalid. Never opens other files.
  static std::optional<GlbFile> Read(const std::string& bytes, Report& report);
};

}  // namespace engine
