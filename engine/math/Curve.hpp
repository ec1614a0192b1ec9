#pragma once
#include "engine/math/Fields.hpp"

namespace engine {

struct CurveKey {
  FIELDS(CurveKey)
  FIELD(float, time);
  FIELD(float, value);
  FIELD(float, in);   ///< incoming tangent
  FIELD(float, out);  ///< outgoing tangent
};

/// A cubic Hermite spline, clamped outside its keys. The default is a straight line from (0, 0) to (1, 1).
struct Curve {
  FIELDS(Curve)
  FIELD(std::vector<CurveKey>, keys, {0, 0, 1, 1}, {1, 1, 1, 1});  ///< sorted by time

  float Evaluate(float time) const;
};

}  // namespace engine
