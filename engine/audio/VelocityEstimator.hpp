#pragma once
#include "engine/math/Vec.hpp"

namespace engine {

/// Estimates velocity from per-frame positions for the Doppler effect, with a two-stage low-pass filter.
class VelocityEstimator {
 public:
  /// Call once a frame. With a zero time step (pause) the estimate is held, so pitch doesn't change.
  void Follow(const Vec3& position, float seconds);
  const Vec3& Velocity() const { return velocity_; }  ///< m/s

 private:
  Vec3 position_;
  Vec3 firstStage_;
  Vec3 velocity_;
  bool hasPosition_ = false;
};

}  // namespace engine
