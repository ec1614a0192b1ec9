#pragma once
#include <vector>

#include "engine/math/Fields.hpp"

namespace engine {

/// A solid colour or a linear gradient. Syntax in files:
///
///   paint/0.72                                 one colour
///   F63B33 > DF2522                            from top to bottom
///   asphalt0/0.6 > asphalt0/0 15% > asphalt0   with stop positions
///   160deg A > B                               angle as in CSS, clockwise from up: 90deg is to the right
///   paint | goDark | paint                     blocks of equal length
///   inherit                                    the inherited ink colour
struct Brush {
  struct Stop {
    float position;  ///< 0 to 1
    Color color;
    bool operator==(const Stop&) const = default;
  };
  std::vector<Stop> stops;  ///< empty: white
  float degrees = 180;

  Brush() = default;
  explicit Brush(const Color& color) : stops{{0, color}} {}
  bool IsPlain() const { return stops.size() < 2; }
  struct GradientLine {
    Vec2 direction;  ///< normalized, y down
    float length;    ///< through the centre of the box
  };
  GradientLine LineIn(Vec2 size) const;  ///< the gradient line, as in CSS
  /// The premultiplied colour at a normalized position in a box of this size, from its upper left corner.
  Color At(Vec2 fraction, Vec2 size) const;
  bool operator==(const Brush&) const = default;
};

ENGINE_CODEC(Brush, "a colour, or several: A > B, A 0% > B 20%, 90deg A > B, A | B");

constexpr Color Premultiplied(const Color& color) {
  return {color.r * color.a, color.g * color.a, color.b * color.a, color.a};
}

}  // namespace engine
