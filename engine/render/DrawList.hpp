#pragma once
#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "engine/math/Color.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/render/Drawable.hpp"
#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"

namespace engine {

class Light;

/// One corner of a flat, soft-edged thing that is blended over the scene. Four make a quad: lower left, lower right,
/// upper left, upper right.
struct QuadVertex {
  Vec3 position;
  Vec2 uv;  ///< with a picture: its place there; without one from -1 to 1 across the spot
  Pixel color;
  uint8_t lit = 255;     ///< how much the scene's light matters
  uint8_t additive = 0;  ///< 255: brightens what is behind it, as fire does
  uint8_t round = 255;   ///< shape of a spot: 255 round, 0 a soft box
  uint8_t unused = 0;
};

/// What one camera is going to draw, or what throws shadows for it.
class DrawList {
 public:
  enum class Shadows : uint8_t { None, Wide, Both };  ///< the layers of the shadow map that may fall on a thing
  /// What of a mesh is drawn how.
  struct MeshItem {
    Mesh* mesh;
    Mesh::Submesh part;
    const Material* material;
    uint32_t placement;  ///< in `placements`
    uint64_t order;      ///< near ones first, and what looks alike beside each other
    uint32_t lamps;      ///< one bit for each lamp that reaches it
    Shadows shadows;
  };
  /// Things seen through each other are drawn one after another, the farthest first.
  struct ClearItem {
    int sortingLayer, order;
    float distance;
    MeshItem mesh;                  ///< or, when that has no mesh:
    uint32_t firstQuad, quadCount;  ///< in `corners`
    Picture* picture;
  };

  DrawList(const Matrix& viewProjection, const Object& eye, uint32_t layers, bool forShadow);

  const Vec3& Eye() const { return eye_; }
  const Vec3& Right() const { return right_; }  ///< of the picture, in the scene
  const Vec3& Up() const { return up_; }
  bool IsShadowPass() const { return forShadow_; }
  bool SeesLayer(int layer) const { return layers_ >> layer & 1; }
  bool IsVisible(const Vec3& centre, float radius) const;

  /// The point in front of this one that looks the same, by as much as it takes not to sink into a surface below.
  Vec3 BiasTowardsEye(const Vec3& point) const { return Lerp(point, eye_, 0.006f); }
  Vec3 BiasTowardsEye(const Vec3& point, float metres) const {
    return Lerp(point, eye_, std::min(0.5f, metres / std::max(0.01f, Distance(point, eye_))));
  }

  void Add(const Drawable& who, Mesh& mesh, const std::vector<Asset<Material>>& materials, const Pose& pose);
  void AddQuads(const Drawable& who, std::span<const QuadVertex> corners, Picture* picture, const Vec3& centre);
  void Sort();

  std::vector<const Light*> lamps;          ///< 32 at most; set before anything is added
  float sharpShadows = 0, wideShadows = 0;  ///< m from the eye
  bool softShadows = false;
  float smallest = 0, farthest = 1e9f;  ///< m: meshes of a smaller radius, or farther from the eye, are left out
  std::vector<MeshItem> solid;
  std::vector<ClearItem> clear;
  std::vector<Placement> placements;
  std::vector<QuadVertex> corners;

 private:
  struct Plane {
    Vec3 inward;
    float distance;
  };
  uint32_t LampsAt(const Vec3& centre, float radius, int layer) const;

  std::array<Plane, 6> planes_;
  Vec3 eye_, right_, up_;
  uint32_t layers_;
  bool forShadow_;
  std::vector<const void*> meshes_, materials_;  ///< in the order in which they came
};

}  // namespace engine
