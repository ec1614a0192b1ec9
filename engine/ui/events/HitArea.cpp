#include "engine/ui/events/HitArea.hpp"

namespace engine {

bool HitArea::Contains(Vec2 screenPoint) const {
  const Vec3 at = GetObject().ToLocal({screenPoint.x, screenPoint.y, 0});
  bool inside = false;  // each edge to the right of the point changes sides
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
    if ((a.y > at.y) != (b.y > at.y) && at.x < a.x + (at.y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
  }
  return inside;
}

}  // namespace engine
