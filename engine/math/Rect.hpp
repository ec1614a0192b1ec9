/*
 * A plain rectangle, stored as its lower left corner and its size.
 */
#pragma once

namespace engine {

/// A rectangle with y up.
struct Rect {
  float x = 0;
  float y = 0;
  float width = 0;
  float height = 0;

  constexpr float Right() const { return x + width; }
  constexpr float Top() const { return y + height; }
  // Half-open, so a point on the edge between two adjacent rectangles belongs to just one.
  constexpr bool Contains(float px, float py) const { return px >= x && px < Right() && py >= y && py < Top(); }
  bool operator==(const Rect&) const = default;
};

}  // namespace engine
