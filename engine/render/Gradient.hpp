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

/// A colour that changes from 0 to 1, with keys of their own for colour and alpha, both by rising time.
struct Gradient {
  FIELDS(Gradient)
  FIELD(std::vector<ColorKey>, colorKeys);
  FIELD(std::vector<AlphaKey>, alphaKeys);

  Color Evaluate(float time) const;
};

}  // namespace engine
