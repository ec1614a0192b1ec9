#pragma once
#include "vehicle_sim/paths/PathPoint.hpp"

namespace vehicle_sim {

/// The point of one racing line at a waypoint.
struct QVAICore_WPNavigatorValue {
  engine::Vec3 originalPostion;  ///< the steering target
  engine::Quat originalRotation;
  engine::Vec3 waypointRelativeDirectionNavigator;  ///< unit vector to the line's next point
  float curveStraightnessForNavigator = 0;          ///< 0 to 1, of the line ahead
  float dotNavigator = 0;                           ///< 1 where the line is straight, less where it curves
  bool manualModified = false;                      ///< moved by hand; not stored

  PathPoint transform;          ///< pose of the help arrow, animated during a race
  bool isArrowVisible = false;  ///< the view reads this and the colour
  engine::Color arrowColor{1, 0, 0, 1};

  bool operator==(const QVAICore_WPNavigatorValue&) const = default;
};

/// The racing lines at one waypoint. It pairs with the speed waypoint of the same index.
struct QVAICore_WaypointNavigator {
  std::vector<engine::Color> colors;                  ///< per speed preset: green on straights, red in corners
  std::vector<QVAICore_WPNavigatorValue> valuesList;  ///< one per navigator preset (racing line)
  bool operator==(const QVAICore_WaypointNavigator&) const = default;
};

}  // namespace vehicle_sim

namespace engine {

/// Stored as a row: position, Euler angles (degrees), direction to the next point, straightness, dotNavigator.
template <>
struct Codec<vehicle_sim::QVAICore_WPNavigatorValue> {
  static constexpr const char* kName = "a row of 11 numbers";
  static bool Read(const Value& from, vehicle_sim::QVAICore_WPNavigatorValue& to, Loader& loader);
  static void Write(const vehicle_sim::QVAICore_WPNavigatorValue& from, Value& to);
};

/// Stores only valuesList; the colours are derived.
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
