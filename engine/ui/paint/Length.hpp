#pragma once
#include "engine/core/Fields.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// An optional length in a template: canvas units ("12" or a theme constant) or a percentage of the parent ("50%").
struct Length {
  float units = 0;
  float fraction = 0;
  bool given = false;
  bool operator==(const Length&) const = default;
};
ENGINE_CODEC(Length, "a length: 12, 50% or a name of the theme");

/// Width and height. A single value in a file sets both.
struct Lengths {
  Length width;
  Length height;
  bool operator==(const Lengths&) const = default;
};
ENGINE_CODEC(Lengths, "a length for both, or [width, height]");

/// Offsets from the four edges, or corner radii clockwise from the upper left. A file gives one value (all), two
/// (horizontal, vertical) or four.
struct Margins {
  float left = 0;
  float top = 0;
  float right = 0;
  float bottom = 0;

  constexpr float Horizontal() const { return left + right; }
  constexpr float Vertical() const { return top + bottom; }
  constexpr Vec2 Sum() const { return {Horizontal(), Vertical()}; }
  bool operator==(const Margins&) const = default;
};
ENGINE_CODEC(Margins, "one, two or four numbers");

}  // namespace engine
