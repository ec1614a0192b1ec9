#pragma once
#include "vehicle_sim/testing/ProvingGround.hpp"

namespace vehicle_sim {

/// A car's results in standard manoeuvres: sprint, braking, coast-down, skid pad, drop test and slalom.
struct DriveMetrics {
  float timeTo60Mph = -1;     ///< s, as shown in the garage; -1 when never reached
  float timeTo100Kph = -1;    ///< s
  float timeTo200Kph = -1;    ///< s
  float topSpeed = 0;         ///< km/h
  float brakingDistance = 0;  ///< m from 100 km/h to rest
  float coast = 0;            ///< km/h lost in 3 s of coasting from 150
  float grip80 = 0;           ///< lateral g at half lock and 80 km/h
  float grip140 = 0;          ///< the same at 140 km/h
  float rebound = 0;          ///< worst rebound speed after a drop, as a fraction of the impact speed
  float restError = 0;        ///< worst ride height error 4 s after a drop, m
  float slalom = 0;           ///< highest speed that passes, km/h
  float sway = 0;             ///< largest offset of the visible chassis in the slalom, m
  float lean = 0;             ///< its largest rotation, degrees

  static DriveMetrics Measure(Resources& resources, const ProvingGround::CarFactory& factory,
                              const ComponentTypes& types = ProvingGround::Types());
};

}  // namespace vehicle_sim
