/*
 * Converts world positions into distances along a path and offsets from its centre line, and
 * compares two such positions on a lap. The search for the nearest waypoint is either complete or
 * a climb from a known waypoint; both end in the same conversion. The functions keep no state, and
 * the path needs at least one waypoint.
 */
#include "vehicle_sim/paths/TrackPosition.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"

namespace vehicle_sim {

// Starts the climb at the overall nearest waypoint, where neither neighbour is closer, so the
// second overload only converts.
TrackPosition Locate(const QVAI_WaypointInstance& path, const engine::Vec3& position) {
  const auto& points = path.qvaiWaypointSpeed;
  const auto nearest = std::ranges::min_element(points, {}, [&](const QVAI_WaypointSpeed& point) {
    return (point.transform.position - position).SquaredLength();
  });
  return Locate(path, position, static_cast<size_t>(nearest - points.begin()));
}

// startWaypoint must be a valid index. The climb stops at the first waypoint that has no closer
// neighbour, which after a large jump of the position need not be the nearest one.
TrackPosition Locate(const QVAI_WaypointInstance& path, const engine::Vec3& position, size_t startWaypoint) {
  const auto& points = path.qvaiWaypointSpeed;
  const size_t count = points.size();
  const auto squaredDistance = [&](size_t i) {
    return (points[i % count].transform.position - position).SquaredLength();
  };
  size_t nearest = startWaypoint;
  // Adding count - 1 modulo count is one step back: with 200 waypoints, 0 becomes 199. The strict
  // comparison ends the climb on a tie.
  for (const size_t step : {size_t{1}, count - 1})
    while (squaredDistance(nearest + step) < squaredDistance(nearest)) nearest = (nearest + step) % count;

  const PathPoint& point = points[nearest].transform;
  const engine::Vec3 local = point.rotation.Inverse() * (position - point.position);
  // Outside a tight corner the local offset exceeds the waypoint's share of the centre line.
  constexpr float kHalfSpacing = QVAI_WaypointInstance::kSpacing / 2;
  // At waypoint 4, 1.5 m past it gives 21.5 m, while 4 m past it is cut to 22.5 m. Just before
  // waypoint 0 the distance is negative, down to -2.5 m.
  const float pastWaypoint = std::clamp(local.z, -kHalfSpacing, kHalfSpacing);
  return {.waypoint = nearest,
          .distance = static_cast<float>(nearest) * QVAI_WaypointInstance::kSpacing + pastWaypoint,
          .lateralOffset = local.x,
          .height = local.y};
}

float LapLength(const QVAI_WaypointInstance& path) {
  return static_cast<float>(path.qvaiWaypointSpeed.size()) * QVAI_WaypointInstance::kSpacing;
}

float DistanceAhead(const QVAI_WaypointInstance& path, const TrackPosition& from, const TrackPosition& to) {
  const float lap = LapLength(path);
  // Shifting by half a lap before wrapping gives a result from -lap / 2 up to lap / 2. On a lap of
  // 1000 m, from 990 to 10 is -980, which becomes 20 m ahead.
  return engine::Repeat(to.distance - from.distance + lap / 2, lap) - lap / 2;
}

}  // namespace vehicle_sim
