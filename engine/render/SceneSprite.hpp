#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/Picture.hpp"

namespace engine {

/// A flat picture in the scene, seen from behind its object (looking forward) the right way round. Unlit.
class SceneSprite : public Drawable {
 public:
  FIELDS_FROM(SceneSprite, Drawable)
  FIELD(Asset<Picture>, picture);
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, pixelsPerUnit, 100);

  void Draw(DrawList& list) override;
};

}  // namespace engine
