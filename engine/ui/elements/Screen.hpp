#pragma once
#include "engine/math/Rect.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

class World;

/// Screen size and safe area in pixels, from the lower left corner. The host provides it as a service of the world.
struct Screen {
  Vec2 size{1920, 1080};
  Rect safeArea{0, 0, 1920, 1080};  ///< excludes notches and rounded corners

  static Screen Whole(float width, float height) { return {{width, height}, {0, 0, width, height}}; }
  static Screen Of(const World& world);
  bool IsPortrait() const { return size.x < size.y; }
};

}  // namespace engine
