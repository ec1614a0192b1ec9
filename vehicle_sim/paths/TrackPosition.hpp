#pragma once
#include "vehicle_sim/paths/QVAI_WaypointInstance.hpp"

namespace vehicle_sim {

/// A point in track coordinates (a Frenet frame), relative to the nearest waypoint of a path's centre line.
struct TrackPosition {
  size_t waypoint = 0;
  float distance = 0;       ///< m along the path from its first waypoint
  float lateralOffset = 0;  ///< m to the right of the centre line
  float height = 0;         ///< m above the road's plane
};

/// Searches the whole path.
TrackPosition Locate(const QVAI_WaypointInstance& path, const engine::Vec3& position);
/// Hill climbing from an earlier result: cheap, and it stays on the same stretch where the track passes near itself.
TrackPosition Locate(const QVAI_WaypointInstance& path, const engine::Vec3& position, size_t startWaypoint);

/// The length of a path in m.
float LapLength(const QVAI_WaypointInstance& path);
/// How far `to` is ahead of `from` in m, the shorter way round the lap; negative when it is behind.
float DistanceAhead(const QVAI_WaypointInstance& path, const TrackPosition& from, const TrackPosition& to);

}  // namespace vehicle_sim
