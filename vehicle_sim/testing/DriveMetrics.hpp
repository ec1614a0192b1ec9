#pragma once
#include "vehicle_sim/testing/ProvingGround.hpp"

namespace vehicle_sim {

/// What a car does on a list of manoeuvres.
struct DriveMetrics {
  float timeTo60Mph = -1;                      ///< s to 60 mph, as the garage tells it; -1: never
  float timeTo100Kph = -1, timeTo200Kph = -1;  ///< s to these km/h
  float topSpeed = 0;                          ///< km/h
  float brakingDistance = 0;                   ///< m from 100 km/h to rest
  float coast = 0;                             ///< km/h that it loses in 3 s without throttle, from 150
  float grip80 = 0, grip140 = 0;               ///< g in a bend at half lock, at these km/h
  float rebound = 0;                           ///< of the speed of a fall, at worst, with which it rises again
  float restError = 0;                         ///< m from its height at rest, 4 s after a fall, at worst
  float slalom = 0;                            ///< km/h at which it still gets through
  float sway = 0, lean = 0;  ///< m and degrees that the visible chassis moves on the car in the slalom, at most

  static DriveMetrics Measure(Resources& resources, const ProvingGround::CarFactory& make,
                              const ComponentTypes& types = ProvingGround::Types());
};

}  // namespace vehicle_sim
