#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/DrawList.hpp"

namespace engine {

/// Four floats in a SIMD register: a vector extension of GCC and Clang.
using Float4 = float __attribute__((vector_size(16)));

/// A triangle set up for scanline rasterization. Coordinates are in pixels, with pixel centres at whole numbers. Edges
/// and depth are linear functions, measured from the vertex that is in the middle by height.
struct ScreenTriangle {
  /// How far outside a pixel centre may lie and still count as touched: the driver rounds differently.
  static constexpr float kMargin = 1.0f / 64;

  Vec3 middle;       ///< z is depth, 0 to 1
  float longEdgeX;   ///< where the edge from the lowest to the highest vertex passes the middle one
  float longSlope;   ///< x per y
  float lowerSlope;  ///< of the edge that ends at the middle vertex
  float upperSlope;  ///< of the edge that starts there
  Vec2 depthSlope;
  float nearestDepth;
  // The touched pixels lie within these, inclusive.
  int16_t left;
  int16_t right;
  int16_t bottom;
  int16_t top;
  uint32_t item;        ///< among the list's opaque items
  uint32_t firstIndex;  ///< in that item's submesh
};

/// Transforms, clips and sets up the triangles of one of the list's opaque items, and appends those that may touch a
/// pixel centre of the viewport. Back faces are dropped, except in a shadow pass.
void ProjectTriangles(const DrawList& list, size_t item, int width, int height, std::vector<ScreenTriangle>& triangles);

/// A depth buffer for some rows of the viewport, small enough to stay in one core's cache.
class DepthBand {
 public:
  static constexpr int kRows = 16;

  void Clear(size_t band, int width);
  /// Keeps the nearer depth in each covered pixel, after adding `bias` to the triangle's.
  void Draw(const ScreenTriangle& triangle, float bias);
  /// Whether the triangle may pass the depth test in any pixel. It errs on the side of yes.
  bool Shows(const ScreenTriangle& triangle) const;
  /// Converts to 16 bits, into this band's rows of a whole picture. The width must be a multiple of four.
  void Store(std::span<uint16_t> picture) const;

 private:
  template <class F>
  bool ForEachGroup(const ScreenTriangle& triangle, float margin, float bias, const F& visit) const;

  int bottom_ = 0;
  int width_ = 0;
  int groupsPerRow_ = 0;
  std::vector<Float4> depths_;  ///< in groups of four pixels
};

}  // namespace engine
