#pragma once
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {

/// A flat closed circuit through rounded corners, on a large asphalt plane, for AI and race tests.
struct TestCourse {
  struct Corner {
    engine::Vec2 at;  ///< m; where the adjoining straights would intersect
    float radius;
  };
  std::vector<Corner> corners = {{{-200, 0}, 60}, {{200, 0}, 60}, {{200, 150}, 60}, {{-200, 150}, 60}};
  float width = 12;  ///< m

  /// Creates the path, the grid and the ground.
  QVAI_WaypointManager& Make(engine::World& world) const;
};

}  // namespace vehicle_sim
