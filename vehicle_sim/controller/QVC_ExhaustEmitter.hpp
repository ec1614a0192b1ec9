#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// Smoke and flame settings of one exhaust pipe.
struct QVC_ExhaustEmitter {
  FIELDS(QVC_ExhaustEmitter)
  FIELD(bool, enableExhaustFlame, true);
  FIELD(bool, enableExhaustNOS, true);
  FIELD(float, exhaustFlameRPMRange, 300);  ///< rpm around peak torque in which lifting off backfires
  FIELD(bool, active, true);
  FIELD(float, cullingDistance, 200);  ///< m
  // Smoke, from a closed to an open throttle.
  FIELD(float, min_rateOverTime, 5);  ///< particles per second
  FIELD(float, max_rateOverTime, 50);
  FIELD(float, min_startSize, 2.5f);  ///< m
  FIELD(float, max_startSize, 5);
  FIELD(float, min_startSpeed, 0.5f);  ///< m/s
  FIELD(float, max_startSpeed, 5);
  FIELD(float, smokeDarkness, 0.5f);  ///< 0 white, 1 black
};

}  // namespace vehicle_sim
