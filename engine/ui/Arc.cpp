#include "engine/ui/Arc.hpp"

#include "engine/math/Numbers.hpp"

namespace engine {

void Arc::Draw(const PaintContext& context) {
  const PixelRect& at = context.exact;
  const float line = lineWidth * context.scale;
  context.painter.Arc({at.x + at.width / 2, at.y + at.height / 2}, (at.width - line) / 2, from,
                      from + (to - from) * Clamp01(arcAmount), line, arcColor.a < 0 ? context.ink : arcColor);
}

}  // namespace engine
