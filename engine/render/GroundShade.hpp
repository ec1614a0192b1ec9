#pragma once
#include "engine/render/Drawable.hpp"

namespace engine {

/// A blob shadow: fakes ambient occlusion under a car so that it doesn't seem to float. The object's origin is on the
/// ground.
class GroundShade : public Drawable {
 public:
  FIELDS_FROM(GroundShade, Drawable)
  FIELD(float, width, 2.1f);   ///< m
  FIELD(float, length, 4.8f);  ///< m
  FIELD(float, strength, 0.85f);

  void Draw(DrawList& list) override;
};

}  // namespace engine
