#pragma once
#include "vehicle_sim/paths/PathPoint.hpp"

namespace vehicle_sim {

/// A waypoint on the centre line, with the values from which its target speed is derived.
struct QVAI_WaypointSpeed {
  PathPoint transform;
  /// Per speed preset, the straightness of the road ahead: 1 on a straight, towards 0 in a hairpin. The first is
  /// computed from the path's shape.
  std::vector<float> curveStraightnessForSpeedList;
  float heightStraightnessForSpeed = 0;  ///< multiplies the first preset: below 1 before a crest, above 1 in a dip
  bool operator==(const QVAI_WaypointSpeed&) const = default;
};

}  // namespace vehicle_sim

namespace engine {

/// Stored compactly as a row: position, Euler angles (degrees), slope factor, straightness per preset.
template <>
struct Codec<vehicle_sim::QVAI_WaypointSpeed> {
  static constexpr const char* kName = "a row of 8 numbers or more";
  static bool Read(const Value& from, vehicle_sim::QVAI_WaypointSpeed& to, Loader& loader);
  static void Write(const vehicle_sim::QVAI_WaypointSpeed& from, Value& to);
};

}  // namespace engine
