#include "tracks/Speeds.hpp"

#include <algorithm>
#include <cmath>

namespace tracks {

std::vector<float> Speeds(const std::vector<float>& bends, float metresBetween) {
  constexpr float kGrip = 12, kBrakes = 10, kPush = 8;  // m/s²
  const size_t count = bends.size();
  std::vector<float> speeds;
  for (const float curvature : bends)
    speeds.push_back(std::min(kFastest, std::sqrt(kGrip / std::max(1e-5f, std::abs(curvature)))));
  // Twice round, as the second half of the lap matters for the first.
  const auto limit = [&](size_t i, float next, float force) {
    float& speed = speeds[i % count];
    speed = std::min(speed, std::sqrt(next * next + 2 * force * metresBetween));
  };
  for (size_t i = 2 * count; i > 0; --i) limit(i - 1, speeds[i % count], kBrakes);
  for (size_t i = 0; i < 2 * count; ++i) {
    const float speed = speeds[i % count];
    limit(i + 1, speed, kPush * (1 - speed / 85));
  }
  return speeds;
}

}  // namespace tracks
