#include "engine/audio/VelocityEstimator.hpp"

#include <cmath>

namespace engine {

namespace {

constexpr float kSmoothing = 0.06f;    ///< seconds; hides jitter between physics steps and frames
constexpr float kTeleportSpeed = 200;  ///< m/s; anything faster is a teleport

}  // namespace

void VelocityEstimator::Follow(const Vec3& position, float seconds) {
  if (seconds <= 0) return;
  const Vec3 step = (position - position_) / seconds;
  position_ = position;
  if (!hasPosition_ || step.Length() > kTeleportSpeed) {
    hasPosition_ = true;
    return;
  }
  const float weight = 1 - std::exp(-seconds / kSmoothing);
  firstStage_ += (step - firstStage_) * weight;
  velocity_ += (firstStage_ - velocity_) * weight;
}

}  // namespace engine
