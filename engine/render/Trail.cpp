/*
 * Keeps the recent points of a moving object, oldest first, and draws them as a ribbon of quads.
 * AfterFrame drops expired points, then moves the head or adds a new one. Draw only reads the
 * points and needs at least two.
 */
#include "engine/render/Trail.hpp"

#include <algorithm>

#include "engine/objects/World.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

void Trail::AfterFrame() {
  const Object& object = GetObject();
  const Point now{object.Position(), object.Forward(), width * object.GetPose().scale.x, strength, GetWorld().Time()};
  const auto isAlive = [&](const Point& point) { return now.time - point.time <= seconds; };
  points_.erase(points_.begin(), std::ranges::find_if(points_, isAlive));  // the oldest come first
  const size_t count = points_.size();
  if (count && points_.back().position == now.position) return;  // at rest: let the head age too
  // The head follows the object until it is a step away from the point before it, then stays. With
  // a step of 0.5 and 0.2 of movement per frame from 0, it goes through 0.2, 0.4 and 0.6, and 0.8
  // starts a new point.
  if (count < 2 || (points_[count - 1].position - points_[count - 2].position).SquaredLength() >= Square(step))
    points_.push_back(now);
  else
    points_.back() = now;
}

void Trail::Draw(DrawList& list) {
  if (points_.size() < 2 || list.IsShadowPass()) return;
  Box bounds;
  for (const Point& point : points_) bounds.Include(point.position);
  if (!list.IsVisible(bounds.Centre(), bounds.Size().Length() / 2 + width)) return;

  std::vector<QuadVertex> vertices;
  std::vector<QuadVertex> edge(2);
  vertices.reserve(points_.size() * 4);
  for (size_t i = 0; i < points_.size(); ++i) {
    const Point& point = points_[i];
    const Vec3 tangent = points_[std::min(i + 1, points_.size() - 1)].position - points_[i ? i - 1 : 0].position;
    const Vec3 normal = facesCamera ? list.Eye() - point.position : point.normal;
    const Vec3 side = Cross(normal, tangent).Normalized() * (point.width / 2);
    // From 1 at the oldest point to 0 at the head. The early return for fewer than two points
    // keeps the divisor above 0.
    const float along = 1 - static_cast<float>(i) / static_cast<float>(points_.size() - 1);
    Color color = gradient.Evaluate(along);
    color.a *= point.strength;
    // Still the previous point's edge: inner edges go in twice, as the end of one quad and the
    // start of the next.
    if (i) vertices.insert(vertices.end(), edge.begin(), edge.end());
    for (int k = 0; k < 2; ++k) {
      const float x = k ? 1.0f : -1.0f;
      edge[static_cast<size_t>(k)] = {list.BiasTowardsEye(point.position + side * x),
                                      {x, 0},
                                      ToPixel(color),
                                      fire ? uint8_t{0} : uint8_t{255},
                                      fire ? uint8_t{255} : uint8_t{0},
                                      0};
    }
    if (i) vertices.insert(vertices.end(), edge.begin(), edge.end());
  }
  list.AddQuads(*this, vertices, nullptr, bounds.Centre());
}

}  // namespace engine
