#pragma once
#include "engine/math/Rect.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

class World;

/// The player's screen in pixels, counted from its lower left corner. Whoever owns the screen provides it to the world.
struct Screen {
  Vec2 size{1920, 1080};
  Rect safeArea{0, 0, 1920, 1080};  ///< clear of notches and round corners

  static Screen Whole(float width, float height) { return {{width, height}, {0, 0, width, height}}; }
  static Screen Of(const World& world);
  bool IsPortrait() const { return size.x < size.y; }
};

}  // namespace engine
