#pragma once
#include "engine/math/Numbers.hpp"
#include "vehicle_sim/paths/QVAI_WaypointInstance.hpp"

namespace vehicle_sim {

/// Colours the navigator waypoints: green on straights, red in tight corners.
inline void ColorByStraightness(QVAI_WaypointInstance& path) {
  for (size_t i = 0; i < path.qvaiWaypointNavigator.size(); ++i) {
    std::vector<engine::Color>& colors = path.qvaiWaypointNavigator[i].colors;
    colors.clear();
    for (const float straightness : path.qvaiWaypointSpeed.at(i).curveStraightnessForSpeedList) {
      const float bend = engine::Clamp01(1 - std::sqrt(straightness));
      colors.push_back({bend, 1 - bend, 0, 1});
    }
  }
}

}  // namespace vehicle_sim
