#include "tracks/Speeds.hpp"

#include <algorithm>
#include <cmath>

namespace tracks {

namespace {

constexpr float kGrip = 12;         // m/s²
constexpr float kBraking = 10;      // m/s²
constexpr float kAcceleration = 8;  // m/s² from a standstill
constexpr float kDragLimit = 85;    // m/s at which nothing is left of it

void LimitTo(float& speed, float neighbour, float acceleration, float distance) {
  speed = std::min(speed, std::sqrt(neighbour * neighbour + 2 * acceleration * distance));
}

}  // namespace

std::vector<float> BrakingLimits(const std::vector<float>& curvatures, float spacing) {
  const size_t count = curvatures.size();
  std::vector<float> speeds;
  for (const float curvature : curvatures)
    speeds.push_back(std::min(kFastest, std::sqrt(kGrip / std::max(1e-5f, std::abs(curvature)))));
  // Two rounds, because the start of the lap limits its end.
  for (size_t i = 2 * count; i > 0; --i) LimitTo(speeds[(i - 1) % count], speeds[i % count], kBraking, spacing);
  return speeds;
}

std::vector<float> Speeds(const std::vector<float>& curvatures, float spacing) {
  const size_t count = curvatures.size();
  std::vector<float> speeds = BrakingLimits(curvatures, spacing);
  for (size_t i = 0; i < 2 * count; ++i) {
    const float speed = speeds[i % count];
    LimitTo(speeds[(i + 1) % count], speed, kAcceleration * (1 - speed / kDragLimit), spacing);
  }
  return speeds;
}

}  // namespace tracks
