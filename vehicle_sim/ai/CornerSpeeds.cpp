#include "vehicle_sim/ai/CornerSpeeds.hpp"

#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

std::vector<float> CornerSpeeds(std::span<const Vec3> line, bool isLoop, float grip, float braking) {
  constexpr float kMaxSpeed = 150;        // m/s
  constexpr float kMinCurvature = 1e-5f;  // 1/m
  const int count = static_cast<int>(line.size());
  const auto flatPoint = [&](int i) {
    const int index = isLoop ? (i + count) % count : std::clamp(i, 0, count - 1);
    Vec3 point = line[static_cast<size_t>(index)];
    point.y = 0;
    return point;
  };
  std::vector<float> speeds(static_cast<size_t>(count), kMaxSpeed);
  std::vector<float> curvatures;
  for (int i = 0; i < count; ++i) {
    // Two points (10 m) to either side: the direct neighbours give a noisy curvature.
    const Vec3 in = flatPoint(i) - flatPoint(i - 2);
    const Vec3 out = flatPoint(i + 2) - flatPoint(i);
    const float angle = std::abs(SignedAngle(in, out, Vec3::kUp)) * kDegrees;
    const float curvature = angle / std::max((in.Length() + out.Length()) / 2, 1.0f);
    curvatures.push_back(curvature);
    if (curvature > kMinCurvature) speeds[static_cast<size_t>(i)] = std::min(kMaxSpeed, std::sqrt(grip / curvature));
  }
  // Backward pass. A loop needs two rounds, because braking for its first corner starts before the line.
  for (int i = isLoop ? 2 * count - 1 : count - 2; i >= 0; --i) {
    const float next = speeds[static_cast<size_t>((i + 1) % count)];
    float& speed = speeds[static_cast<size_t>(i % count)];
    // Grip spent on cornering isn't available for braking. A friction ellipse would be too generous: brakes that are
    // fully on make the car understeer.
    const float gripUsed = std::min(next * next * curvatures[static_cast<size_t>(i % count)] / grip, 1.0f);
    const float deceleration = braking * (1 - gripUsed * gripUsed);
    const float distance = Distance(flatPoint(i % count), flatPoint(i % count + 1));
    speed = std::min(speed, std::sqrt(next * next + 2 * deceleration * distance));
  }
  for (float& speed : speeds) speed *= QVS_Utility::ms_to_kph;
  return speeds;
}

}  // namespace vehicle_sim
