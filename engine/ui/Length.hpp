#pragma once
#include "engine/core/Fields.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// A length in a template: canvas units ("12", or a name of the theme), a share of the parent ("50%"), or not given.
struct Length {
  float units = 0, share = 0;
  bool given = false;
  bool operator==(const Length&) const = default;
};
ENGINE_CODEC(Length, "a length: 12, 50% or a name of the theme");

/// Width and height. A file may give one for both.
struct Lengths {
  Length width, height;
  bool operator==(const Lengths&) const = default;
};
ENGINE_CODEC(Lengths, "a length for both, or [width, height]");

/// Distances from the four edges, or the radii of the four corners from the upper left clockwise. A file may give one
/// for all, two for the sides and for top and bottom, or all four.
struct Margins {
  float left = 0, top = 0, right = 0, bottom = 0;

  constexpr float Across() const { return left + right; }
  constexpr float Upward() const { return top + bottom; }
  constexpr Vec2 Sum() const { return {Across(), Upward()}; }
  bool operator==(const Margins&) const = default;
};
ENGINE_CODEC(Margins, "one, two or four numbers");

}  // namespace engine
