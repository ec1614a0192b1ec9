#include "vehicle_sim/ai/BendSpeeds.hpp"

#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

std::vector<float> BendSpeeds(std::span<const Vec3> line, bool isLoop, float grip, float braking) {
  constexpr float kFastest = 150;  // m/s
  const int count = static_cast<int>(line.size());
  const auto place = [&](int i) {
    const int index = isLoop ? (i + count) % count : std::clamp(i, 0, count - 1);
    Vec3 point = line[static_cast<size_t>(index)];
    point.y = 0;
    return point;
  };
  std::vector<float> speeds(static_cast<size_t>(count), kFastest), bends;
  for (int i = 0; i < count; ++i) {
    // From points 10 m before and after, as those next to it are too near to measure by.
    const Vec3 in = place(i) - place(i - 2), out = place(i + 2) - place(i);
    const float turn = std::abs(SignedAngle(in, out, Vec3::kUp)) * kDegrees;
    const float bend = turn / std::max((in.Length() + out.Length()) / 2, 1.0f);
    bends.push_back(bend);
    if (bend > 1e-5f) speeds[static_cast<size_t>(i)] = std::min(kFastest, std::sqrt(grip / bend));
  }
  // Backwards, and once more round, as braking for the first bends begins in the last.
  for (int i = isLoop ? 2 * count - 1 : count - 2; i >= 0; --i) {
    const float next = speeds[static_cast<size_t>((i + 1) % count)];
    float& speed = speeds[static_cast<size_t>(i % count)];
    // Tyres that already hold a car in a bend have less left to brake with.
    const float used = std::min(next * next * bends[static_cast<size_t>(i % count)] / grip, 1.0f);
    const float force = braking * std::sqrt(1 - used * used);
    speed = std::min(speed, std::sqrt(next * next + 2 * force * Distance(place(i % count), place(i % count + 1))));
  }
  for (float& speed : speeds) speed *= QVS_Utility::ms_to_kph;
  return speeds;
}

}  // namespace vehicle_sim
