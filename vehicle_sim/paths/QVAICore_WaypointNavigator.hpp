#pragma once
#include "vehicle_sim/paths/PathPoint.hpp"

namespace vehicle_sim {

/// Where one line through a track passes a waypoint.
struct QVAICore_WPNavigatorValue {
  engine::Vec3 originalPostion;  ///< drivers steer to it
  engine::Quat originalRotation;
  engine::Vec3 waypointRelativeDirectionNavigator;  ///< to the same line's next point, of length 1
  float curveStraightnessForNavigator = 0;          ///< 0 to 1, of the line ahead
  float dotNavigator = 0;                           ///< 1 where the line goes on straight, less where it bends

  PathPoint transform;          ///< the help arrow, which moves and shows during a race
  bool isArrowVisible = false;  ///< the arrow's own picture reads these two
  engine::Color arrowColor{1, 0, 0, 1};

  bool operator==(const QVAICore_WPNavigatorValue&) const = default;
};

/// A waypoint as drivers steer by it. It belongs to the speed waypoint of the same number.
struct QVAICore_WaypointNavigator {
  std::vector<engine::Color> colors;                  ///< for each speed preset: green on straights, red in bends
  std::vector<QVAICore_WPNavigatorValue> valuesList;  ///< one for each navigator preset
  bool operator==(const QVAICore_WaypointNavigator&) const = default;
};

}  // namespace vehicle_sim

namespace engine {

/// A row of numbers: place, turn (degrees), direction to the next point, straightness, bend.
template <>
struct Codec<vehicle_sim::QVAICore_WPNavigatorValue> {
  static constexpr const char* kName = "a row of 11 numbers";
  static bool Read(const Value& from, vehicle_sim::QVAICore_WPNavigatorValue& to, Loader& loader);
  static void Write(const vehicle_sim::QVAICore_WPNavigatorValue& from, Value& to);
};

/// Just its points.
template <>
struct Codec<vehicle_sim::QVAICore_WaypointNavigator> {
  static constexpr const char* kName = "a list with a row of numbers for each navigator preset";
  static bool Read(const Value& from, vehicle_sim::QVAICore_WaypointNavigator& to, Loader& loader) {
    return Codec<std::vector<vehicle_sim::QVAICore_WPNavigatorValue>>::Read(from, to.valuesList, loader);
  }
  static void Write(const vehicle_sim::QVAICore_WaypointNavigator& from, Value& to) {
    Codec<std::vector<vehicle_sim::QVAICore_WPNavigatorValue>>::Write(from.valuesList, to);
  }
};

}  // namespace engine
