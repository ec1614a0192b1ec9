/*
 * Draws part of a circle whose radius is reduced by half the stroke, so the outer edge touches the
 * element's sides: a width of 100 and a stroke of 10 give a radius of 45. A negative alpha in
 * arcColor selects the inherited ink.
 */
#include "engine/ui/elements/Arc.hpp"

#include "engine/math/Numbers.hpp"

namespace engine {

void Arc::Draw(const PaintContext& context) {
  const PixelRect& rect = context.exactRect;
  const float strokeWidth = lineWidth * context.scale;
  context.painter.Arc({rect.x + rect.width / 2, rect.y + rect.height / 2}, (rect.width - strokeWidth) / 2, from,
                      from + (to - from) * Clamp01(arcAmount), strokeWidth, arcColor.a < 0 ? context.ink : arcColor);
}

}  // namespace engine
