#include "engine/ui/Polyline.hpp"

#include <algorithm>

namespace engine {

std::vector<Vec2> Polyline::Curve(const PaintContext& context) const {
  const PixelRect& at = context.exact;
  std::vector<Vec2> corners, curve;
  for (const Vec2 point : points) corners.push_back(Vec2{at.x, at.y} + point * at.width);
  if (cornerLength <= 0) return corners;
  const size_t n = corners.size();
  for (size_t i = 0; i < n; ++i) {
    const Vec2 here = corners[i];
    if (!closed && (i == 0 || i + 1 == n)) {
      curve.push_back(here);
      continue;
    }
    const Vec2 before = corners[(i + n - 1) % n], after = corners[(i + 1) % n];
    const float bend = std::min({cornerLength * context.scale, Distance(before, here) / 2, Distance(here, after) / 2});
    const Vec2 from = here + (before - here).Normalized() * bend, to = here + (after - here).Normalized() * bend;
    constexpr int kSteps = 12;
    for (int step = 0; step <= kSteps; ++step) {
      const float t = static_cast<float>(step) / kSteps;
      const Vec2 point = from * ((1 - t) * (1 - t)) + here * (2 * t * (1 - t)) + to * (t * t);
      if (curve.empty() || Distance(point, curve.back()) > 0.01f) curve.push_back(point);
    }
  }
  return curve;
}

void Polyline::Draw(const PaintContext& context) {
  if (points.size() < 2) return;
  const std::vector<Vec2> curve = Curve(context);
  if (casingWidth > 0) context.painter.Line(curve, casingWidth * context.scale, closed, casingColor);
  context.painter.Line(curve, lineWidth * context.scale, closed, lineColor.a < 0 ? context.ink : lineColor);
}

}  // namespace engine
