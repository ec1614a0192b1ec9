#pragma once
#include "engine/math/Fields.hpp"

namespace engine {

struct ColorKey {
  FIELDS(ColorKey)
  FIELD(float, time);  ///< 0 to 1
  FIELD(Color, color);
};

struct AlphaKey {
  FIELDS(AlphaKey)
  FIELD(float, time);  ///< 0 to 1
  FIELD(float, alpha, 1);
};

/// A colour ramp over 0 to 1, with separate colour and alpha keys, each sorted by time.
struct Gradient {
  FIELDS(Gradient)
  FIELD(std::vector<ColorKey>, colorKeys);
  FIELD(std::vector<AlphaKey>, alphaKeys);

  Color Evaluate(float time) const;
};

}  // namespace engine
