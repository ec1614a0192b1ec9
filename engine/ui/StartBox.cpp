#include "engine/ui/StartBox.hpp"

#include <cmath>

namespace engine {

void StartBox::Draw(const PaintContext& context, const Color& color, float distance, float line, float leg) {
  const auto pixels = [&](float units) { return std::round(units * context.scale); };
  const float out = pixels(distance), wide = pixels(line), high = pixels(leg) - wide;
  const PixelRect& at = context.place;
  const PixelRect box{at.x - out, at.y - out, at.width + 2 * out, 0};
  const Brush brush(color);
  for (const PixelRect& bar : {PixelRect{box.x, box.y, box.width, wide}, PixelRect{box.x, box.y + wide, wide, high},
                               PixelRect{box.Right() - wide, box.y + wide, wide, high}})
    context.painter.Fill({bar}, brush);
}

}  // namespace engine
