#pragma once
#include <vector>

namespace tracks {

/// The fastest that road cars of our race get.
constexpr float kFastest = 78;  // m/s

/// m/s that a quick car has at each place of a lap, by how much the way bends there (1 / radius in m).
std::vector<float> Speeds(const std::vector<float>& bends, float metresBetween);

}  // namespace tracks
