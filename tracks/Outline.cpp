#include "tracks/Outline.hpp"

#include "engine/math/Numbers.hpp"

namespace tracks {

Outline::Outline(const Area& area) {
  std::vector<Vec2> corners = area.around;
  const auto next = [&](size_t i) { return corners[(i + 1) % corners.size()]; };
  for (int pass = 0; area.round && pass < 3; ++pass) {  // Chaikin's corner cutting
    std::vector<Vec2> rounder;
    for (size_t i = 0; i < corners.size(); ++i) {
      rounder.push_back(Lerp(corners[i], next(i), 0.25f));
      rounder.push_back(Lerp(corners[i], next(i), 0.75f));
    }
    corners = std::move(rounder);
  }
  constexpr float kLongest = 12;  // m
  float doubleArea = 0;
  for (size_t i = 0; i < corners.size(); ++i) {
    const Vec2 from = corners[i];
    const Vec2 to = next(i);
    doubleArea += from.x * to.y - to.x * from.y;
    const int pieces = std::max(1, TruncateToInt(std::ceil(Distance(from, to) / kLongest)));
    for (int k = 0; k < pieces; ++k)
      points_.push_back(Lerp(from, to, static_cast<float>(k) / static_cast<float>(pieces)));
  }
  side_ = doubleArea < 0 ? -1.0f : 1.0f;
}

float Outline::SignedDistance(Vec2 position) const {
  float nearest = 1e12f;
  bool inside = false;
  for (size_t i = 0; i < points_.size(); ++i) {
    const Vec2 a = points_[i];
    const Vec2 b = points_[(i + 1) % points_.size()];
    const Vec2 along = b - a;
    const float t = Clamp01(Dot(position - a, along) / along.SquaredLength());
    nearest = std::min(nearest, (a + along * t - position).SquaredLength());
    if ((a.y > position.y) != (b.y > position.y) && position.x < a.x + (position.y - a.y) * along.x / along.y)
      inside = !inside;
  }
  return std::sqrt(nearest) * (inside ? -1.0f : 1.0f);
}

std::vector<Vec2> Outline::Offset(float away) const {
  std::vector<Vec2> moved;
  for (size_t i = 0; i < points_.size(); ++i) {
    const Vec2 before = (points_[i] - points_[(i + points_.size() - 1) % points_.size()]).Normalized();
    const Vec2 after = (points_[(i + 1) % points_.size()] - points_[i]).Normalized();
    const Vec2 along = (before + after).Normalized();
    const float stretch = 1 / std::max(0.4f, Dot(along, before));
    moved.push_back(points_[i] + Vec2{along.y, -along.x} * (away * stretch * side_));
  }
  return moved;
}

}  // namespace tracks
