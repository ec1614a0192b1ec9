#pragma once
#include <cmath>

#include "engine/math/Color.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// A colour as screens show it, as the amounts of light that add up.
inline Vec3 SrgbToLinear(const Color& color) {
  const auto light = [](float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); };
  return {light(color.r), light(color.g), light(color.b)};
}

}  // namespace engine
