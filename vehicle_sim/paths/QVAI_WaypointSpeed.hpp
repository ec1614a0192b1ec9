#pragma once
#include "vehicle_sim/paths/PathPoint.hpp"

namespace vehicle_sim {

/// One of the points every 5 m along a path that tell how fast a car may be there.
struct QVAI_WaypointSpeed {
  PathPoint transform;
  /// For each speed preset how straight the road ahead is: 1 on a straight, towards 0 in a tight bend. The first comes
  /// from the path's shape.
  std::vector<float> curveStraightnessForSpeedList;
  float heightStraightnessForSpeed = 0;  ///< times the first preset: below 1 before a crest, above 1 in a dip
  bool operator==(const QVAI_WaypointSpeed&) const = default;
};

}  // namespace vehicle_sim

namespace engine {

/// Paths are long, so a point is a row of numbers: place, turn (degrees), slope factor, straightness for each preset.
template <>
struct Codec<vehicle_sim::QVAI_WaypointSpeed> {
  static constexpr const char* kName = "a row of 8 numbers or more";
  static bool Read(const Value& from, vehicle_sim::QVAI_WaypointSpeed& to, Loader& loader);
  static void Write(const vehicle_sim::QVAI_WaypointSpeed& from, Value& to);
};

}  // namespace engine
