/*
 * Rasterizes depth on the CPU in two stages. ProjectTriangles turns one opaque item into
 * ScreenTriangles in pixel coordinates, leaving out those that face away or miss the viewport. A
 * DepthBand then holds the depths of one strip of kRows rows, four pixels to a vector. Clear
 * selects the strip and must come first; Draw then lowers its depths, after which Shows tests
 * triangles against them and Store writes them out as 16 bits. Draw and Shows share ForEachGroup,
 * but Shows widens the triangle and moves it nearer, so that rounding errors favour visibility.
 */
#include "engine/render/ScreenTriangle.hpp"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

namespace engine {

namespace {

using Int4 = int32_t __attribute__((vector_size(16)));

/// Triangles are clipped only where they leave this multiple of the viewport; within it, floats are precise enough.
constexpr float kGuardBand = 2;
/// The near plane and the sides of the guard band, in clip space.
constexpr Float4 kClipPlanes[] = {
    {0, 0, 1, 1}, {1, 0, 0, kGuardBand}, {-1, 0, 0, kGuardBand}, {0, 1, 0, kGuardBand}, {0, -1, 0, kGuardBand}};
// Clipping a convex polygon by a plane adds at most one corner, so five planes turn three corners
// into eight at most.
constexpr size_t kMaxClippedCorners = 3 + std::size(kClipPlanes);

float Dot4(Float4 a, Float4 b) {
  const Float4 product = a * b;
  return product[0] + product[1] + product[2] + product[3];
}

// The comparison gives a mask for each lane, so the choice is made lane by lane.
Float4 Min(Float4 a, Float4 b) {
  return a < b ? a : b;
}
Float4 Max(Float4 a, Float4 b) {
  return a > b ? a : b;
}

/// Projects the triangles of one item.
class Projector {
 public:
  // Pixel centres lie at whole coordinates: at a width of 100, clip positions from -1 to 1 map to
  // -0.5 to 99.5. Depth maps to 0 to 1. The fourth lanes of scale_ and offset_ are 0, so every
  // projected point has w = 0, which Project relies on to tell it from a point marked for
  // clipping.
  Projector(const DrawList& list, size_t item, int width, int height, std::vector<ScreenTriangle>& triangles)
      : item_(static_cast<uint32_t>(item)),
        isTwoSided_(list.IsShadowPass()),
        eye_{list.Eye().x, list.Eye().y, list.Eye().z, 0},
        scale_{static_cast<float>(width) / 2, static_cast<float>(height) / 2, 0.5f, 0},
        offset_(scale_ - Float4{0.5f, 0.5f, 0, 0}),
        lastPixel_{static_cast<float>(width - 1), static_cast<float>(height - 1), 1, 0},
        triangles_(triangles) {
    const float* rows = list.transforms[list.opaque[item].transformIndex].rows;
    const float* m = list.EyeToClip().m;
    for (size_t i = 0; i < 4; ++i) {
      // Storing the matrix by columns lets ToClip transform a point with vector multiplications
      // and additions alone.
      toWorld_[i] = Float4{rows[i], rows[i + 4], rows[i + 8], 0};
      toClip_[i] = Float4{m[i * 4], m[i * 4 + 1], m[i * 4 + 2], m[i * 4 + 3]};
    }
  }

  void Project(std::span<const Mesh::Vertex> vertices, std::span<const uint32_t> indices) {
    if (indices.empty()) return;
    // The buffer is kept between calls to avoid allocations. It may hold stale points of other
    // items, but only the range from lowest to highest is read, and that is written first.
    thread_local std::vector<Float4> screen;
    uint32_t lowest = indices[0];
    uint32_t highest = indices[0];
    for (const uint32_t index : indices) {
      lowest = std::min(lowest, index);
      highest = std::max(highest, index);
    }
    if (screen.size() <= highest) screen.resize(highest + 1);
    Float4* points = screen.data();
    // Transforms each vertex in the range once, however many triangles share it.
    for (size_t i = lowest; i <= highest; ++i) {
      const Float4 clip = ToClip(vertices[i].position);
      // The second condition can only hold for a positive w, so ToScreen never divides by zero
      // here.
      const bool isInside = clip[2] > -clip[3] && std::max(std::abs(clip[0]), std::abs(clip[1])) < clip[3] * kGuardBand;
      points[i] = isInside ? ToScreen(clip) : Float4{0, 0, 0, 1};  // w marks it for clipping
    }
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
      firstIndex_ = static_cast<uint32_t>(i);
      const Float4 a = points[indices[i]];
      const Float4 b = points[indices[i + 1]];
      const Float4 c = points[indices[i + 2]];
      // The sum is 0 only if none of the three corners is marked. Otherwise the triangle is
      // projected again from its vertices, because a marked point has lost its position.
      if ((a + b + c)[3] == 0)
        Add(a, b, c);
      else
        Clip({ToClip(vertices[indices[i]].position), ToClip(vertices[indices[i + 1]].position),
              ToClip(vertices[indices[i + 2]].position)});
    }
  }

 private:
  /// In the steps of InstanceTransform::Apply and the vertex shader, so that it rounds as they do.
  Float4 ToClip(const Vec3& p) const {
    const Float4 ray = toWorld_[0] * p.x + toWorld_[1] * p.y + toWorld_[2] * p.z + toWorld_[3] - eye_;
    return toClip_[0] * ray[0] + toClip_[1] * ray[1] + toClip_[2] * ray[2] + toClip_[3];
  }
  Float4 ToScreen(Float4 clip) const { return clip / clip[3] * scale_ + offset_; }

  /// Sutherland-Hodgman clipping; what remains is added as a fan.
  void Clip(std::array<Float4, kMaxClippedCorners> corners) {
    // A triangle with all corners outside the same plane is invisible, which saves the clipping
    // below.
    for (const Float4 plane : kClipPlanes)
      if (Dot4(plane, corners[0]) < 0 && Dot4(plane, corners[1]) < 0 && Dot4(plane, corners[2]) < 0) return;
    size_t count = 3;
    for (const Float4 plane : kClipPlanes) {
      // Each plane works on a copy of the previous plane's result, because the output overwrites
      // corners from the start.
      const std::array input = corners;
      const size_t inputCount = std::exchange(count, 0);
      for (size_t i = 0; i < inputCount; ++i) {
        const Float4 from = input[i];
        const Float4 to = input[(i + 1) % inputCount];
        const float fromDistance = Dot4(plane, from);
        const float toDistance = Dot4(plane, to);
        if (fromDistance >= 0 && count < corners.size()) corners[count++] = from;
        // The edge crosses the plane if the distances differ in sign. With distances of 3 and -1,
        // the new corner lies 3 / (3 + 1) = 0.75 of the way along.
        if (fromDistance * toDistance < 0 && count < corners.size())
          corners[count++] = from + (to - from) * (fromDistance / (fromDistance - toDistance));
      }
    }
    // Fewer than three remaining corners add nothing.
    for (size_t i = 2; i < count; ++i) Add(ToScreen(corners[0]), ToScreen(corners[i - 1]), ToScreen(corners[i]));
  }

  void Add(Float4 a, Float4 b, Float4 c) {
    const Float4 ab = b - a;
    const Float4 ac = c - a;
    const float area = ab[0] * ac[1] - ab[1] * ac[0];  // twice the signed area; clockwise is negative
    const Float4 low = Min(a, Min(b, c));
    const Float4 high = Max(a, Max(b, c));
    // The bounds of the pixel centres, as their distances from the far and near sides: truncation then rounds inwards.
    const Float4 fromLast = Min(lastPixel_ - low + ScreenTriangle::kMargin, lastPixel_);
    const Float4 fromFirst = Min(high + ScreenTriangle::kMargin, lastPixel_);
    // Without the margin, and with 99 as the last pixel, a low edge at 10.3 is 88.7 away from it:
    // 100 - 89 makes 11 the first column. Adding 1 before the truncation keeps values between -1
    // and 0 from rounding up to 0, which would let a triangle just off the screen touch its
    // border.
    const Int4 first = __builtin_convertvector(lastPixel_, Int4) + 1 - __builtin_convertvector(fromLast + 1, Int4);
    const Int4 last = __builtin_convertvector(fromFirst + 1, Int4) - 1;
    const Int4 extent = last - first;
    const bool isFacing = isTwoSided_ ? std::abs(area) > 0 : area < 0;
    // The sign bit is set if the triangle covers no column, covers no row or faces away. This also
    // removes triangles without area, by which the depth slopes are divided below.
    if ((extent[0] | extent[1] | (isFacing ? 0 : -1)) < 0) return;

    // Sorts the corners by height, so that a to c becomes the long edge and b the middle corner.
    // The vectors ab and ac keep the old order, which suits the depth slopes: they need only agree
    // with the area.
    if (a[1] > b[1]) std::swap(a, b);
    if (b[1] > c[1]) std::swap(b, c);
    if (a[1] > b[1]) std::swap(a, b);
    // A level edge spans no height, so its slope is set to 0 instead of dividing by almost
    // nothing.
    const auto slope = [](Float4 edge) { return edge[1] > 1e-6f ? edge[0] / edge[1] : 0; };
    const float longSlope = slope(c - a);
    // The gradient of the depth plane. For ab = (4, 0, 0.2) and ac = (0, 2, 0.1) the area is 8,
    // and both slopes are 0.4 / 8 = 0.05 per pixel.
    const Vec2 depthSlope{(ab[2] * ac[1] - ac[2] * ab[1]) / area, (ac[2] * ab[0] - ab[2] * ac[0]) / area};
    triangles_.push_back({{b[0], b[1], b[2]},
                          a[0] + (b[1] - a[1]) * longSlope,
                          longSlope,
                          slope(b - a),
                          slope(c - b),
                          depthSlope,
                          low[2],
                          static_cast<int16_t>(first[0]),
                          static_cast<int16_t>(last[0]),
                          static_cast<int16_t>(first[1]),
                          static_cast<int16_t>(last[1]),
                          item_,
                          firstIndex_});
  }

  uint32_t item_;
  uint32_t firstIndex_ = 0;
  bool isTwoSided_;
  std::array<Float4, 4> toWorld_;  ///< columns
  std::array<Float4, 4> toClip_;
  Float4 eye_;
  // Must stay declared before offset_, which is initialised from it.
  Float4 scale_;
  Float4 offset_;
  Float4 lastPixel_;
  std::vector<ScreenTriangle>& triangles_;
};

}  // namespace

// Appends to `triangles` without clearing it, so several items can share one vector; each triangle
// records its item and first index.
void ProjectTriangles(const DrawList& list, size_t item, int width, int height,
                      std::vector<ScreenTriangle>& triangles) {
  const Mesh& mesh = *list.opaque[item].mesh;
  Projector(list, item, width, height, triangles).Project(mesh.vertices, mesh.IndicesOf(list.opaque[item].submesh));
}

void DepthBand::Clear(size_t band, int width) {
  bottom_ = static_cast<int>(band) * kRows;
  width_ = width;
  // Rounds up, so a row of 10 pixels takes three groups, the last one partly beyond the edge.
  groupsPerRow_ = (width + 3) / 4;
  depths_.assign(static_cast<size_t>(groupsPerRow_ * kRows), Float4{1, 1, 1, 1});
}

/// Calls `visit` with the index of each group of four pixels that the triangle, widened by `margin`, touches, and its
/// depths there; they are beyond the far plane where it is not. Stops and returns true as soon as `visit` does.
template <class F>
bool DepthBand::ForEachGroup(const ScreenTriangle& triangle, float margin, float bias, const F& visit) const {
  constexpr Float4 kLanes{0, 1, 2, 3};
  // Stored depths never exceed 1, so 2 neither lowers a depth in Draw nor passes the test in
  // Shows.
  constexpr Float4 kUncovered{2, 2, 2, 2};
  const Vec3 middle = triangle.middle;
  // Moving a pixel centre by the margin both across and up shifts it against the edge by margin *
  // (1 + |slope|) at most.
  const float longMargin = margin * (1 + std::abs(triangle.longSlope));
  const Float4 nearest = Float4{} + (triangle.nearestDepth + bias);
  const float depthPerColumn = triangle.depthSlope.x;
  const int top = std::min<int>(triangle.top, bottom_ + kRows - 1);
  for (int row = std::max<int>(triangle.bottom, bottom_); row <= top; ++row) {
    const float y = static_cast<float>(row) - middle.y;
    // The middle corner divides the triangle: rows below it are bounded by the lower short edge,
    // rows above it by the upper one.
    const float shortSlope = y < 0 ? triangle.lowerSlope : triangle.upperSlope;
    const float shortMargin = margin * (1 + std::abs(shortSlope));
    const float shortX = middle.x + y * shortSlope;
    const float longX = triangle.longEdgeX + y * triangle.longSlope;
    const float left = std::max<float>(triangle.left, std::min(shortX - shortMargin, longX - longMargin));
    const float right = std::min<float>(triangle.right, std::max(shortX + shortMargin, longX + longMargin));
    if (!(left <= right)) continue;
    const float rowDepth = middle.z + bias + y * triangle.depthSlope.y;
    const int rowStart = (row - bottom_) * groupsPerRow_;
    // Both ends lie within the triangle's columns, which start at 0 or later, so truncation rounds
    // down.
    const int firstGroup = static_cast<int>(left) / 4;
    const int lastGroup = static_cast<int>(right) / 4;
    Float4 x = kLanes + static_cast<float>(firstGroup * 4);
    for (int group = firstGroup; group <= lastGroup; ++group, x += 4) {
      // Pixel centres in the margin can lie outside the triangle, where its plane may come nearer
      // than any corner; the limit prevents that.
      const Float4 depth = Max((x - middle.x) * depthPerColumn + rowDepth, nearest);
      // For a span from 5.2 to 9.7, groups 1 and 2 are visited, and the test leaves pixels 6 to 9.
      const auto isInside = (x >= left) & (x <= right);
      if (visit(static_cast<size_t>(rowStart + group), isInside ? depth : kUncovered)) return true;
    }
  }
  return false;
}

void DepthBand::Draw(const ScreenTriangle& triangle, float bias) {
  constexpr float kSeamMargin = 1.0f / 1024;  // pixels; closes the cracks that rounding leaves between triangles
  ForEachGroup(triangle, kSeamMargin, bias, [depths = depths_.data()](size_t group, Float4 depth) {
    depths[group] = Min(depths[group], depth);
    // Returning false keeps the loop going through all groups.
    return false;
  });
}

bool DepthBand::Shows(const ScreenTriangle& triangle) const {
  constexpr float kRoundingError = 1e-6f;
  const float slope = std::abs(triangle.depthSlope.x) + std::abs(triangle.depthSlope.y);
  // The depth can vary by this much within the margin. The limit of 1 is the whole depth range,
  // which a triangle seen almost edge-on would otherwise exceed.
  const float tolerance = kRoundingError + std::min(slope * ScreenTriangle::kMargin, 1.0f);
  return ForEachGroup(triangle, ScreenTriangle::kMargin, -tolerance, [this](size_t group, Float4 depth) {
    // Each lane that passes is all ones, so a single visible pixel makes one of the halves nonzero
    // and ends the search.
    const auto passes = std::bit_cast<std::array<uint64_t, 2>>(depth <= depths_[group]);
    return (passes[0] | passes[1]) != 0;
  });
}

// Groups are copied without gaps, so rows line up only if the width is a multiple of four. The
// picture must reach at least to the band's first row, or the unsigned subtraction wraps around.
void DepthBand::Store(std::span<uint16_t> picture) const {
  using Short4 = uint16_t __attribute__((vector_size(8)));
  const auto width = static_cast<size_t>(width_);
  // The last band may extend above the picture, so only the groups that still fit are written.
  const size_t groups = std::min(depths_.size(), (picture.size() - static_cast<size_t>(bottom_) * width) / 4);
  uint16_t* out = picture.data() + static_cast<size_t>(bottom_) * width;
  for (size_t i = 0; i < groups; ++i) {
    // Adding 0.5 rounds to the nearest step: a depth of 0.25 gives 16384.25 and is stored as
    // 16384.
    const Short4 depth = __builtin_convertvector(__builtin_convertvector(depths_[i] * 65535 + 0.5f, Int4), Short4);
    std::memcpy(out + i * 4, &depth, sizeof depth);
  }
}

}  // namespace engine
