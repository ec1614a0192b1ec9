/*
 * Grows a box around points and other boxes, and tests, measures or transforms it. A new box is
 * inverted, so the first Include replaces both corners through plain min and max, without a
 * special case. A point is included as a box of no size.
 */
#pragma once
#include <algorithm>
#include <array>

#include "engine/math/Quat.hpp"

namespace engine {

/// An axis-aligned bounding box (AABB). A new one is empty.
struct Box {
  Vec3 low{1e30f, 1e30f, 1e30f};
  Vec3 high{-1e30f, -1e30f, -1e30f};

  bool IsEmpty() const { return low.x > high.x; }
  Vec3 Centre() const { return (low + high) / 2; }
  Vec3 Size() const { return IsEmpty() ? Vec3{} : high - low; }
  // Corners i and i + 4 are diagonally opposite.
  std::array<Vec3, 8> Corners() const {
    return {low,  {high.x, low.y, low.z},  {low.x, high.y, low.z},  {low.x, low.y, high.z},
            high, {low.x, high.y, high.z}, {high.x, low.y, high.z}, {high.x, high.y, low.z}};
  }
  // Boxes that merely touch count as overlapping.
  bool Overlaps(const Box& other) const {
    return low.x <= other.high.x && high.x >= other.low.x && low.y <= other.high.y && high.y >= other.low.y &&
           low.z <= other.high.z && high.z >= other.low.z;
  }

  void Include(const Vec3& point) { Include(Box{point, point}); }
  void Include(const Box& other) {
    low = {std::min(low.x, other.low.x), std::min(low.y, other.low.y), std::min(low.z, other.low.z)};
    high = {std::max(high.x, other.high.x), std::max(high.y, other.high.y), std::max(high.z, other.high.z)};
  }
};

/// The box around a transformed one.
inline Box operator*(const Pose& pose, const Box& box) {
  Box around;
  // The inverted corners would otherwise count as real points and span a huge box.
  if (box.IsEmpty()) return around;
  for (const Vec3& corner : box.Corners()) around.Include(pose.ToWorld(corner));
  return around;
}

}  // namespace engine
