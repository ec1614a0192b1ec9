#pragma once
#include <vector>

#include "engine/math/Fields.hpp"

namespace engine {

/// A colour, or colours that run into each other. In files:
///
///   paint/0.72                                 one colour
///   F63B33 > DF2522                            from top to bottom
///   asphalt0/0.6 > asphalt0/0 15% > asphalt0   with places
///   160deg A > B                               in another direction, clockwise from up: 90deg is to the right
///   paint | goDark | paint                     blocks of equal length
///   inherit                                    that of letters in this place
struct Brush {
  struct Stop {
    float at;
    Color color;
    bool operator==(const Stop&) const = default;
  };
  std::vector<Stop> stops;  ///< none: white
  float degrees = 180;

  Brush() = default;
  explicit Brush(const Color& color) : stops{{0, color}} {}
  bool IsPlain() const { return stops.size() < 2; }
  struct Way {
    Vec2 way;      ///< of length 1, y down
    float length;  ///< through the middle of the box
  };
  Way Line(Vec2 size) const;  ///< along which its colours change
  /// `share`: a place in a box of this size, counted from the upper left corner. Multiplied by its alpha.
  Color At(Vec2 share, Vec2 size) const;
  bool operator==(const Brush&) const = default;
};

ENGINE_CODEC(Brush, "a colour, or several: A > B, A 0% > B 20%, 90deg A > B, A | B");

constexpr Color Premultiplied(const Color& color) {
  return {color.r * color.a, color.g * color.a, color.b * color.a, color.a};
}

}  // namespace engine
