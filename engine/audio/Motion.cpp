#include "engine/audio/Motion.hpp"

#include <cmath>

namespace engine {

namespace {

constexpr float kSmoothing = 0.06f;  ///< seconds; physics and frames don't keep the same time
constexpr float kFastest = 200;      ///< m/s; faster ones were put somewhere else

}  // namespace

void Motion::Follow(const Vec3& position, float seconds) {
  if (seconds <= 0) return;
  const Vec3 step = (position - position_) / seconds;
  position_ = position;
  if (!known_ || step.Length() > kFastest) {
    known_ = true;
    return;
  }
  const float weight = 1 - std::exp(-seconds / kSmoothing);
  rough_ += (step - rough_) * weight;
  velocity_ += (rough_ - velocity_) * weight;
}

}  // namespace engine
