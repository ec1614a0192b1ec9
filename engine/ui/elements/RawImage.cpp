/*
 * Draws the texture into the element's rectangle, with corner radii converted from units to
 * pixels.
 */
#include "engine/ui/elements/RawImage.hpp"

namespace engine {

void RawImage::Draw(const PaintContext& context) {
  if (!texture) return;
  const float scale = context.scale;
  const RoundBox shape{context.rect,
                       {corners.left * scale, corners.top * scale, corners.right * scale, corners.bottom * scale},
                       0,
                       !context.snap};
  // Starts at uvMax.y with a negative height, because v points up and screen y points down.
  context.painter.Picture(context.rect, texture, {uvMin.x, uvMax.y, uvMax.x - uvMin.x, uvMin.y - uvMax.y}, shape,
                          Brush(tint), premultiplied);
}

}  // namespace engine
