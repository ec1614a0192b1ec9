#pragma once
#include <cstddef>
#include <vector>

namespace vehicle_sim {

struct QVAI_WaypointInstance;

/// Km/h at which a car can pass each point of one line through a path: what its tyres hold there, and what leaves room
/// to brake for the bends after it. `grip` and `braking` in m/s².
std::vector<float> BendSpeeds(const QVAI_WaypointInstance& path, size_t navigatorPreset, float grip, float braking);

}  // namespace vehicle_sim
