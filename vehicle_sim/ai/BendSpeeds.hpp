#pragma once
#include <span>
#include <vector>

#include "engine/math/Vec.hpp"

namespace vehicle_sim {

/// Km/h at which a car can pass each point of a line: what its tyres hold there, and what leaves room to brake for the
/// bends after it. `grip` and `braking` in m/s².
std::vector<float> BendSpeeds(std::span<const engine::Vec3> line, bool isLoop, float grip, float braking);

}  // namespace vehicle_sim
