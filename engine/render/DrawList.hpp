#pragma once
#include <algorithm>
#include <array>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/math/Color.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/render/Drawable.hpp"
#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"

namespace engine {

class Light;

/// A vertex of an alpha-blended quad (particle, decal, sprite). The four of a quad come in the order lower left, lower
/// right, upper left, upper right.
struct QuadVertex {
  Vec3 position;
  Vec2 uv;  ///< texture coordinates; untextured: -1 to 1 across the procedural spot
  Pixel color;
  uint8_t lit = 255;     ///< 0: unlit, 255: lit by the scene
  uint8_t additive = 0;  ///< 0: alpha blending, 255: additive blending
  uint8_t round = 255;   ///< shape of the procedural spot: 255 a disc, 0 a soft box
  uint8_t unused = 0;
};

/// The render queue of one camera or shadow cascade. It does frustum culling with bounding spheres, assigns local
/// lights, and sorts opaque items front to back (grouped for instancing) and transparent ones back to front.
class DrawList {
 public:
  enum class Shadows : uint8_t { None, Far, Both };  ///< the shadow cascades that an item samples
  /// One submesh with its material and transform.
  struct MeshItem {
    Mesh* mesh;
    Mesh::Submesh submesh;
    const Material* material;
    uint32_t transformIndex;  ///< index into `transforms`
    uint64_t sortKey;         ///< depth bucket, then material, then mesh or exact distance
    uint32_t lights;          ///< bit mask of the `lights` in range
    Shadows shadows;
  };
  /// A mesh or a run of quads that is alpha blended.
  struct TransparentItem {
    int sortingLayer;
    int order;
    float distance;
    MeshItem mesh;       ///< if `mesh.mesh` is null, the item is the quads below
    uint32_t firstQuad;  ///< in `quadVertices`
    uint32_t quadCount;
    Picture* picture;
    bool sharp = false;  ///< see Drawable
  };

  static constexpr size_t kMaxLights = 32;

  DrawList(const Matrix& viewProjection, const Object& eye, uint32_t layers, bool isShadowPass);

  const Vec3& Eye() const { return eye_; }
  const Vec3& Right() const { return right_; }  ///< the camera's axis in world space
  const Vec3& Up() const { return up_; }
  /// From positions relative to the eye to clip space. Those stay precise far from the world's origin.
  const Matrix& EyeToClip() const { return eyeToClip_; }
  bool IsShadowPass() const { return isShadowPass_; }
  bool IncludesLayer(int layer) const { return layers_ >> layer & 1; }
  bool IsVisible(const Vec3& centre, float radius) const;

  /// Moves a point along its view ray towards the eye, which avoids z-fighting without changing its screen position.
  Vec3 BiasTowardsEye(const Vec3& point) const {
    constexpr float kBias = 0.006f;  // fraction of the distance
    return Lerp(point, eye_, kBias);
  }
  Vec3 BiasTowardsEye(const Vec3& point, float metres) const {
    return Lerp(point, eye_, std::min(0.5f, metres / std::max(0.01f, Distance(point, eye_))));
  }

  /// Whether point and spot lights show on the material. By day they don't on foliage, glass and water, which spares
  /// the driver several shader variants of more than a megabyte each.
  bool ShowsLocalLights(const Material& material) const {
    const bool isDay = nearShadowDistance > 0;
    return !isDay || (material.cutout <= 0 && !material.transparent && material.ripples <= 0);
  }

  void Add(const Drawable& drawable, Mesh& mesh, const std::vector<Asset<Material>>& materials, const Pose& pose);
  void AddQuads(const Drawable& drawable, std::span<const QuadVertex> quads, Picture* picture, const Vec3& centre);
  void Sort();

  std::vector<const Light*> lights;  ///< at most kMaxLights; fill it before adding items
  float nearShadowDistance = 0;      ///< m from the eye
  float farShadowDistance = 0;
  bool softShadows = false;
  /// Puts all instances of a mesh into one batch, at the price of more overdraw. That pays on a graphics card.
  /// Without it the list is for the DepthRasterizer, and sorted strictly by distance.
  bool fewestBatches = true;
  /// The budget of opaque draw calls, which dynamic batching keeps to where it can. With those of the shadow cascades
  /// and of render textures it leaves a frame within 250.
  size_t maxBatches = 110;
  bool masksSharpItems = false;  ///< in the target's alpha, for the PostEffects
  /// Nothing is culled, and drawables add one of each of their LODs. See Renderer::WarmUp.
  bool isWarmUp = false;
  float minRadius = 0;       ///< m; smaller meshes are culled
  float maxDistance = 1e9f;  ///< m; farther meshes are culled
  std::vector<MeshItem> opaque;
  std::vector<TransparentItem> transparent;
  std::vector<InstanceTransform> transforms;
  std::vector<QuadVertex> quadVertices;

 private:
  struct Plane {
    Vec3 normal;
    float distance;
  };
  uint32_t LightMaskAt(const Vec3& centre, float radius, int layer) const;
  void MergeBatches();
  void MergeQuads();

  std::array<Plane, 6> frustum_;
  Vec3 eye_;
  Matrix eyeToClip_;
  Vec3 right_;
  Vec3 up_;
  uint32_t layers_;
  bool isShadowPass_;
  // In order of first use; the index is part of the sort key.
  std::unordered_map<const void*, uint32_t> meshes_;
  std::unordered_map<const void*, uint32_t> materials_;
};

}  // namespace engine
