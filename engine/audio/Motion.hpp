#pragma once
#include "engine/math/Vec.hpp"

namespace engine {

/// The speed of something that is only seen from frame to frame, smooth enough for the ear.
class Motion {
 public:
  /// Call once a frame; no time passes in a game that stands still, and its sounds keep their pitch.
  void Follow(const Vec3& position, float seconds);
  const Vec3& Velocity() const { return velocity_; }  ///< m/s

 private:
  Vec3 position_, rough_, velocity_;
  bool known_ = false;
};

}  // namespace engine
