/*
 * Turns the points into pixel positions, replaces corners with short curves and strokes the
 * result, with the wider casing first so that it shows only beside the line.
 */
#include "engine/ui/elements/Polyline.hpp"

#include <algorithm>

namespace engine {

std::vector<Vec2> Polyline::Tessellate(const PaintContext& context) const {
  const PixelRect& rect = context.exactRect;
  std::vector<Vec2> corners;
  std::vector<Vec2> curve;
  // Both axes scale with the width, so the shape keeps its proportions whatever the height. At a
  // width of 200, the point (1, 0.5) lies 200 right and 100 down.
  for (const Vec2 point : points) corners.push_back(Vec2{rect.x, rect.y} + point * rect.width);
  if (cornerLength <= 0) return corners;
  const size_t n = corners.size();
  for (size_t i = 0; i < n; ++i) {
    const Vec2 current = corners[i];
    // The ends of an open line have only one neighbour and stay as they are.
    if (!closed && (i == 0 || i + 1 == n)) {
      curve.push_back(current);
      continue;
    }
    const Vec2 previous = corners[(i + n - 1) % n];
    const Vec2 next = corners[(i + 1) % n];
    // Limited to half of each adjacent segment, so that the curves of neighbouring corners meet at
    // the midpoint at most and never overlap.
    const float roundLength =
        std::min({cornerLength * context.scale, Distance(previous, current) / 2, Distance(current, next) / 2});
    const Vec2 from = current + (previous - current).Normalized() * roundLength;
    const Vec2 to = current + (next - current).Normalized() * roundLength;
    constexpr int kSteps = 12;
    for (int step = 0; step <= kSteps; ++step) {
      const float t = static_cast<float>(step) / kSteps;
      const Vec2 point = from * ((1 - t) * (1 - t)) + current * (2 * t * (1 - t)) + to * (t * t);
      // Skips coinciding points, which arise where two curves meet; they would give a segment
      // without a direction.
      if (curve.empty() || Distance(point, curve.back()) > 0.01f) curve.push_back(point);
    }
  }
  return curve;
}

void Polyline::Draw(const PaintContext& context) {
  if (points.size() < 2) return;
  const std::vector<Vec2> curve = Tessellate(context);
  if (casingWidth > 0) context.painter.Line(curve, casingWidth * context.scale, closed, casingColor);
  context.painter.Line(curve, lineWidth * context.scale, closed, lineColor.a < 0 ? context.ink : lineColor);
}

}  // namespace engine
