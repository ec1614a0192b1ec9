#pragma once
#include <vector>

namespace tracks {

/// The top speed of the reference car.
constexpr float kFastest = 78;  // m/s

/// The speed profile (m/s) of a fast reference car round a lap, from the curvature (1/m) of points `spacing` m apart.
std::vector<float> Speeds(const std::vector<float>& curvatures, float spacing);
/// The same without the limit of acceleration: the speeds from which every corner ahead can still be taken.
std::vector<float> BrakingLimits(const std::vector<float>& curvatures, float spacing);

}  // namespace tracks
