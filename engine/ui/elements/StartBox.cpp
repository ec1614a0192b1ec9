/*
 * Frames an element's rectangle with three filled bars: a top line and two legs that hang from its
 * ends.
 */
#include "engine/ui/elements/StartBox.hpp"

#include <cmath>

namespace engine {

void StartBox::Draw(const PaintContext& context, const Color& color, float distance, float line, float leg) {
  const auto pixels = [&](float units) { return std::round(units * context.scale); };
  const float outset = pixels(distance);
  const float thickness = pixels(line);
  const float legHeight = pixels(leg) - thickness;
  const PixelRect& rect = context.rect;
  const PixelRect box{rect.x - outset, rect.y - outset, rect.width + 2 * outset, 0};
  const Brush brush(color);
  for (const PixelRect& bar :
       {PixelRect{box.x, box.y, box.width, thickness}, PixelRect{box.x, box.y + thickness, thickness, legHeight},
        PixelRect{box.Right() - thickness, box.y + thickness, thickness, legHeight}})
    context.painter.Fill({bar}, brush);
}

}  // namespace engine
