#pragma once
#include "engine/render/Drawable.hpp"

namespace engine {

/// Darkens the ground under something that stands close to it, where no light from the sky gets in: what makes a car
/// stand on the road instead of floating over it. Its object's origin lies on the ground.
class GroundShade : public Drawable {
 public:
  FIELDS_FROM(GroundShade, Drawable)
  FIELD(float, width, 2.1f);   ///< m
  FIELD(float, length, 4.8f);  ///< m
  FIELD(float, strength, 0.85f);

  void Draw(DrawList& list) override;
};

}  // namespace engine
