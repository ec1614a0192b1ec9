#pragma once
#include "engine/math/Fields.hpp"

namespace engine {

struct CurveKey {
  FIELDS(CurveKey)
  FIELD(float, time);
  FIELD(float, value);
  FIELD(float, in);   ///< slope where the curve arrives
  FIELD(float, out);  ///< slope where it leaves
};

/// A smooth line through its keys, constant outside them. A new one leads straight from (0, 0) to (1, 1).
struct Curve {
  FIELDS(Curve)
  FIELD(std::vector<CurveKey>, keys, {0, 0, 1, 1}, {1, 1, 1, 1});  ///< by rising time

  float Evaluate(float time) const;
};

}  // namespace engine
