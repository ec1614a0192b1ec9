#pragma once
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {

/// A flat closed road through some corners, on a wide plane of road: for tests of drivers and races.
struct TestCourse {
  struct Corner {
    engine::Vec2 at;  ///< m; where the straights before and after it would meet
    float radius;
  };
  std::vector<Corner> corners = {{{-200, 0}, 60}, {{200, 0}, 60}, {{200, 150}, 60}, {{-200, 150}, 60}};
  float width = 12;  ///< m

  /// Path, grid and ground.
  QVAI_WaypointManager& Make(engine::World& world) const;
};

}  // namespace vehicle_sim
