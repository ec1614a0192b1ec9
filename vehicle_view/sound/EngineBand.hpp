#pragma once
#include "engine/math/Curve.hpp"

namespace vehicle_view {

/// A range of revs with its loops, given by their paths: one under load and one while the car pushes the engine. Curves
/// go by the share of `maxRPMLimit`.
struct EngineBand {
  FIELDS(EngineBand)
  FIELD(std::string, offClip);
  FIELD(std::string, onClip);
  FIELD(engine::Curve, volCurve);
  FIELD(engine::Curve, pitchCurve);
};

}  // namespace vehicle_view
