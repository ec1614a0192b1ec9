#include "engine/tween/Ease.hpp"

#include <cmath>

#include "engine/math/Numbers.hpp"

namespace engine {
namespace {

/// Four parabolic arcs: a fall and three decaying bounces.
float OutBounce(float time) {
  struct Arc {
    float until, middle, ground;
  };
  for (const auto& [until, middle, ground] :
       {Arc{4 / 11.0f, 0, 0}, {8 / 11.0f, 6 / 11.0f, 0.75f}, {10 / 11.0f, 9 / 11.0f, 0.9375f}})
    if (time < until) return Square((time - middle) * 11 / 4) + ground;
  return Square((time - 10.5f / 11) * 11 / 4) + 0.984375f;
}

}  // namespace

float Eased(Ease ease, float time) {
  if (time <= 0) return 0;
  if (time >= 1) return 1;

  // Each "Out" curve is its "In" curve mirrored.
  const bool out = static_cast<int>(ease) % 2 == 0;
  const float x = out ? 1 - time : time;
  float progress = 0;
  switch (ease) {
    case Ease::Linear: return time;
    case Ease::InOutSine: return (1 - std::cos(time * kPi)) / 2;
    case Ease::InSine:
    case Ease::OutSine: progress = 1 - std::cos(x * kPi / 2); break;
    case Ease::InCubic:
    case Ease::OutCubic: progress = x * x * x; break;
    case Ease::InExponential:
    case Ease::OutExponential: progress = std::exp2(10 * (x - 1)); break;
    case Ease::InBack:
    case Ease::OutBack: progress = x * x * (2.70158f * x - 1.70158f); break;  // 10 % overshoot
    case Ease::InBounce:
    case Ease::OutBounce: progress = 1 - OutBounce(1 - x); break;
  }
  return out ? 1 - progress : progress;
}

}  // namespace engine
