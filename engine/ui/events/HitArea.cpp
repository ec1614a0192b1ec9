#include "engine/ui/events/HitArea.hpp"

namespace engine {

bool HitArea::Contains(Vec2 screenPoint) const {
  const Vec3 point = GetObject().ToLocal({screenPoint.x, screenPoint.y, 0});
  bool inside = false;  // even-odd rule: count the edges to the right of the point
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Vec2 a = polygon[i];
    const Vec2 b = polygon[(i + 1) % polygon.size()];
    if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x))
      inside = !inside;
  }
  return inside;
}

}  // namespace engine
