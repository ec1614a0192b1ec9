#pragma once
#include "engine/ui/elements/Graphic.hpp"

namespace engine {

/// Draws a texture directly, bypassing the atlas: for render textures and pictures that code updates.
class RawImage : public Graphic {
 public:
  FIELDS_FROM(RawImage, Graphic)
  FIELD(Asset<Picture>, texture);
  FIELD(Color, tint);
  FIELD(Margins, corners);  ///< radii
  FIELD(Vec2, uvMin);       ///< visible UV rectangle, from the lower left corner
  FIELD(Vec2, uvMax, 1, 1);

  FIELD(bool, premultiplied);  ///< set it for render textures with a transparent background

  void Draw(const PaintContext& context) override;
};

}  // namespace engine
