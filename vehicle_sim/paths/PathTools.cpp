/*
 * Reshapes paths in place by repeated passes over neighbouring points. Several passes go through
 * ForEachInnerPoint, which picks the points and supplies their neighbours, and use Orient to make
 * rotations follow the moved positions. Points are updated one after another, so a step sees the
 * previous point already moved. KeepInRoad and LeanOnGround work separately: they correct
 * positions and leave rotations alone.
 */
#include "vehicle_sim/paths/PathTools.hpp"

#include "engine/math/Numbers.hpp"

namespace vehicle_sim::PathTools {

using namespace engine;  // NOLINT

namespace {

// The path must not be empty; ForEachInnerPoint makes sure by returning early below three points.
bool IsLoop(const Path& path) {
  constexpr float kClosingGap = 10;  // m
  return Distance(path.front().position, path.back().position) <= kClosingGap;
}

void Orient(PathPoint& point, size_t i, const Vec3& ahead, Normals normals) {
  point.rotation = Quat::Look(ahead, i < normals.size() ? normals[i] : point.Up());
}

/// Calls `change(i, previous, next)` for each point with two neighbours. `fixEnds` gives the ends of an open path their
/// neighbours' rotation.
template <class F>
void ForEachInnerPoint(Path& path, bool fixEnds, const F& change) {
  const size_t count = path.size();
  if (count < 3) return;
  const bool isLoop = IsLoop(path);
  for (size_t i = isLoop ? 0 : 1; i < (isLoop ? count : count - 1); ++i)
    change(i, path[(i + count - 1) % count], path[(i + 1) % count]);
  if (isLoop || !fixEnds) return;
  path.front().rotation = path[1].rotation;
  path.back().rotation = path[count - 2].rotation;
}

}  // namespace

void SmoothElementsAll(Path& path, int iterations, int startIndex, int range, Normals normals) {
  const int count = static_cast<int>(path.size());
  for (int pass = 0; pass < iterations; ++pass)
    ForEachInnerPoint(path, range == 0, [&](size_t i, const PathPoint& previous, const PathPoint& next) {
      // Distance is counted round the path: with 50 points, point 48 is 2 away from a startIndex
      // of 0. The start point itself stays put.
      const int away = std::abs(static_cast<int>(i) - startIndex);
      if (range > 0 && (away == 0 || std::min(away, count - away) >= range)) return;
      const Vec3 across = next.position - previous.position;
      const Vec3 centre = (previous.position + next.position) / 2;
      // The new position ignores the point's old one: it lies halfway between the neighbours'
      // midpoint and the spot reached by going straight on from the previous point.
      const Vec3 straightOn = previous.position + previous.Forward() * (across.Length() / 2);
      path[i].position = (centre + straightOn) / 2;
      Orient(path[i], i, across.Normalized(), normals);
    });
}

void AlignElements(Path& path, Normals normals) {
  ForEachInnerPoint(path, true, [&](size_t i, const PathPoint& previous, const PathPoint& next) {
    Orient(path[i], i, next.position - previous.position, normals);
  });
}

void SmoothElements(Path& path, int iterations, Normals normals) {
  for (int pass = 0; pass < iterations; ++pass)
    for (size_t i = 1; i + 1 < path.size(); ++i) {
      const Vec3& previous = path[i - 1].position;
      const Vec3& next = path[i + 1].position;
      const Vec3 centre = (previous + next) / 2;
      const Vec3 up = path[i].Up();
      // Keeps only the offset along the up vector: with up (0, 1, 0) and neighbours at (0, 0, 0)
      // and (0, 0, 10), a point at (2, 3, 5) moves to (0, 3, 5).
      path[i].position = centre + up * Dot(up, path[i].position - centre);
      Orient(path[i], i, next - previous, normals);
    }
}

void TightenElements(Path& path, int iterations, float smooth, Normals normals) {
  // With `smooth` 0.75 a point 4 m from its neighbours' midpoint moves 1 m towards it in a step.
  const float fraction = Clamp01(1 - smooth);
  for (int pass = 0; pass < iterations; ++pass)
    ForEachInnerPoint(path, true, [&](size_t i, const PathPoint& previous, const PathPoint& next) {
      path[i].position += ((previous.position + next.position) / 2 - path[i].position) * fraction;
      Orient(path[i], i, next.position - previous.position, normals);
    });
}

void WidenElements(Path& path, int iterations, Normals normals) {
  if (path.empty()) return;
  const size_t last = path.size() - 1;
  const auto between = [&](size_t i, size_t away) {
    return (path[i < away ? 0 : i - away].position + path[std::min(i + away, last)].position) / 2;
  };
  for (int pass = 0; pass < iterations; ++pass)
    for (size_t i = 0; i < path.size(); ++i) {
      const Vec3 near = between(i, 1);
      const Vec3 far = between(i, 2);
      const float off = Distance(path[i].position, near);
      // In a steady bend the wider midpoint lies further inside, so the difference points
      // outwards: midpoints 0.2 m and 0.8 m inside the point move it 0.3 m out.
      if (off < Distance(path[i].position, far) && off < 1) path[i].position += (near - far) / 2;
    }
  // Three iterations are followed by nine smoothing passes, which also set the rotations.
  SmoothElementsAll(path, iterations * iterations, 0, 0, normals);
}

void KeepInRoad(const Path& centre, Path& line, std::span<const float> widths, float keepInRoadBorderDistance) {
  const int count = static_cast<int>(std::min({centre.size(), line.size(), widths.size()}));
  if (count == 0) return;
  const auto at = [&](int i) { return static_cast<size_t>((i % count + count) % count); };
  constexpr float kHalfWayOut = 0.25f;  // of the road's width, from its centre
  const auto allowed = [&](int i) { return widths[at(i)] * kHalfWayOut - keepInRoadBorderDistance; };
  const auto isOutside = [&](int i) { return Distance(line[at(i)].position, centre[at(i)].position) > allowed(i); };
  const auto limit = [&](int i, float maxOffset) {
    const Vec3& from = centre[at(i)].position;
    Vec3& point = line[at(i)].position;
    // A negative limit, from a border wider than a quarter of the road, puts the point on the
    // centre line.
    if (Distance(point, from) > maxOffset) point = from + (point - from).Normalized() * std::max(0.0f, maxOffset);
  };

  int start = 0;  // start outside any off-road stretch
  while (isOutside(start) && -start < count / 2) --start;
  int first = -1;
  float widest = 0;
  // Wrapped to 0 or more, since a negative `first` means that no stretch is open.
  start = static_cast<int>(at(start));
  for (int i = start; i <= start + count; ++i) {  // visits the first point again to close the last stretch
    if (isOutside(i)) {
      widest = first < 0 ? allowed(i) : std::max(widest, allowed(i));
      if (first < 0) first = i;
    } else if (first >= 0) {
      const float half = static_cast<float>(i - first) / 2;
      const float apex = static_cast<float>(first) + half;
      for (int step = 0; static_cast<float>(step) <= half; ++step) {
        const float away = static_cast<float>(step);
        // The limit tapers from twice `widest` in the middle towards `widest` at the ends. A
        // stretch of points 10 to 12 has half 1.5 and apex 11.5: with `widest` 2, point 11 may be
        // 4 m out, points 10 and 12 about 2.67 m.
        const float maxOffset = 2 * widest - widest * Clamp01(away / half);
        limit(TruncateToInt(apex + away), maxOffset);
        limit(TruncateToInt(apex - away), maxOffset);
      }
      first = -1;
    }
  }
}

void LeanOnGround(PathPoint& point, float shiftUp, const Ground& ground) {
  constexpr int kAttempts = 5;
  constexpr float kRayLength = 1000;  // m
  constexpr float kRetryLift = 3.5f;  // m
  const Vec3 start = point.position;
  const Vec3 up = point.Up();
  for (int attempt = 0; attempt < kAttempts; ++attempt) {
    // The lifts add up: with a shiftUp of 2.5 the rays start 2.5, 8.5, 14.5, 20.5 and 26.5 m above
    // the point.
    point.position += up * shiftUp;
    if (const float distance = ground(point.position, -up, kRayLength); distance >= 0) {
      point.position -= up * distance;
      return;
    }
    point.position += up * kRetryLift;
  }
  point.position = start;
}

}  // namespace vehicle_sim::PathTools
