#pragma once
#include "engine/ui/Graphic.hpp"

namespace engine {

/// Shows a picture as it is now: what a camera sees, or what code paints.
class RawImage : public Graphic {
 public:
  FIELDS_FROM(RawImage, Graphic)
  FIELD(Asset<Picture>, texture);
  FIELD(Color, tint);
  FIELD(Margins, corners);  ///< their radii
  FIELD(Vec2, uvMin);       ///< the part of it that shows, in shares from its lower left corner
  FIELD(Vec2, uvMax, 1, 1);

  FIELD(bool, premultiplied);  ///< what a camera draws before nothing is

  void Draw(const PaintContext& context) override;
};

}  // namespace engine
