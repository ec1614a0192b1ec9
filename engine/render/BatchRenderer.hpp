#pragma once
#include <map>
#include <set>

#include "engine/render/DepthRasterizer.hpp"
#include "engine/render/gpu/Program.hpp"
#include "engine/render/gpu/RenderTarget.hpp"

namespace engine {

/// Forward renderer for a DrawList: picks the shader variant for each material and draws runs of identical submeshes
/// with GPU instancing.
class BatchRenderer {
 public:
  /// Front to back.
  void DrawOpaque(const DrawList& list);
  /// Like DrawOpaque, but only the triangles that the rasterizer finds visible in a viewport of this size.
  void DrawVisible(const DrawList& list, DepthRasterizer& rasterizer, int width, int height);
  /// Back to front; call it after the sky has been drawn.
  void DrawTransparent(const DrawList& list);
  /// Depth only, into the bound shadow cascade.
  void DrawShadowCasters(const DrawList& list, const Matrix& lightViewProjection);
  /// Uploads the list's meshes and textures, and draws a triangle with each shader variant that they may come to need,
  /// because drivers finish compiling only at the first draw call. Clear the target afterwards. The main camera's list
  /// comes last: then the variants that none of them needs are freed.
  void WarmUp(const DrawList& list, bool isMain);

 private:
  /// A variant of the surface shader with its uniform locations.
  struct SurfaceShader {
    Program program;
    int color;
    int uvTransform;
    int pbr;
    int emission;
    int cutout;
    int ripples;
    int lightPosition;
    int lightColor;
    int lightDirection;
  };

  const SurfaceShader& ShaderFor(uint32_t variant);
  void BindMaterial(const DrawList& list, const DrawList::MeshItem& item);
  /// A run of instances of one submesh; their transforms start at the item's `transformIndex`.
  struct Batch {
    DrawList::MeshItem item;
    size_t instanceCount;
  };

  void CombineSmallBatches(std::vector<Batch>& batches, std::vector<InstanceTransform>& transforms, size_t maxBatches);
  template <class F>
  void ForEachBatch(const DrawList& list, const F& draw);
  void Draw(const DrawList::MeshItem& item, size_t instanceCount);
  void PrepareQuads();
  void SetLights(const DrawList& list, const SurfaceShader& shader, uint32_t lights);

  std::map<uint32_t, SurfaceShader> shaders_;
  std::set<uint32_t> wantedShaders_;            ///< by the lists of the current warm-up
  const SurfaceShader* boundShader_ = nullptr;  ///< caches the GL state between draw calls
  const Material* boundMaterial_ = nullptr;
  Program depthProgram_;
  Program spotProgram_;
  Program texturedQuadProgram_;
  Buffer instanceBuffer_;
  Mesh combined_;  ///< the small batches or the visible triangles of the current pass, in world space
  Geometry quads_;
  size_t quadCapacity_ = 0;
};

}  // namespace engine
