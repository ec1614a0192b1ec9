#pragma once
#include <span>
#include <vector>

#include "engine/math/Vec.hpp"

namespace vehicle_sim {

/// Speed profile of a line: the highest speed (km/h) at each point, limited by lateral grip there and by the braking
/// distance to the corners that follow (a backward pass). `grip` and `braking` are in m/s².
std::vector<float> CornerSpeeds(std::span<const engine::Vec3> line, bool isLoop, float grip, float braking);

}  // namespace vehicle_sim
