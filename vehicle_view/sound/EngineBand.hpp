#pragma once
#include "engine/math/Curve.hpp"

namespace vehicle_view {

/// An rpm band with its on-load and off-load loops. The curves map the fraction of `maxRPMLimit` to volume and pitch.
struct EngineBand {
  FIELDS(EngineBand)
  FIELD(std::string, offClip);
  FIELD(std::string, onClip);
  FIELD(engine::Curve, volCurve);
  FIELD(engine::Curve, pitchCurve);
};

}  // namespace vehicle_view
