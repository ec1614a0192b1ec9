#pragma once
#include <span>
#include <vector>

#include "engine/core/ThreadPool.hpp"
#include "engine/render/DrawList.hpp"
#include "engine/render/ScreenTriangle.hpp"

namespace engine {

/// A multithreaded, depth-only scanline rasterizer, for machines without a graphics card. There the OpenGL driver
/// transforms and sets up every triangle on the calling thread, at many times the cost of this. So shadow maps are
/// drawn here, and the driver gets only the triangles that software occlusion culling finds visible, about one in five.
///
/// The work has three parallel stages: runs of items are projected and binned into horizontal bands, each band is
/// rasterized, and each run gathers its visible triangles.
class DepthRasterizer {
 public:
  /// Draws the list's opaque items, two-sided, into a square 16-bit depth map. It is valid until the next call.
  std::span<const uint16_t> DrawShadowMap(const DrawList& list, int size, float slopeBias, float constantBias);

  /// Fills `visible` with those triangles of the list's opaque items that may show in a pixel of a viewport of this
  /// size, in world space and in the list's order. Returns the items that have any, with `visible` as their mesh.
  std::vector<DrawList::MeshItem> CullHidden(const DrawList& list, int width, int height, Mesh& visible);

 private:
  /// Consecutive items of a list, which one thread projects and later gathers.
  struct Run {
    size_t firstItem = 0;
    size_t endItem = 0;
    std::vector<ScreenTriangle> triangles;
    std::vector<std::vector<uint32_t>> bands;  ///< for each band, the `triangles` that touch it
    // What is visible. Indices and submeshes count from the start of this run.
    std::vector<Mesh::Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<DrawList::MeshItem> items;
  };

  /// Splits the list into runs, and projects and bins their triangles.
  std::span<Run> Project(const DrawList& list, int width, int height);
  static void Gather(const DrawList& list, Run& run);

  std::vector<Run> runs_;  ///< kept between frames for their capacity
  std::vector<uint16_t> shadowMap_;
  ThreadPool threads_;
};

}  // namespace engine
