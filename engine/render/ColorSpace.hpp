#pragma once
#include <cmath>

#include "engine/math/Color.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// Converts an sRGB colour to linear RGB.
inline Vec3 SrgbToLinear(const Color& color) {
  const auto linear = [](float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); };
  return {linear(color.r), linear(color.g), linear(color.b)};
}

}  // namespace engine
