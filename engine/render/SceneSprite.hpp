#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/Picture.hpp"

namespace engine {

/// An unlit textured quad in world space. It appears unmirrored when viewed along its object's forward axis.
class SceneSprite : public Drawable {
 public:
  FIELDS_FROM(SceneSprite, Drawable)
  FIELD(Asset<Picture>, picture);
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, pixelsPerUnit, 100);

  void Draw(DrawList& list) override;
};

}  // namespace engine
