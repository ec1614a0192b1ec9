#pragma once
#include "tracks/Lap.hpp"
#include "vehicle_sim/paths/QVAI_WaypointInstance.hpp"

namespace tracks {

/// The ways through a track that its drivers know.
class RacePath {
 public:
  explicit RacePath(const Lap& lap);

  /// m to the right of the road's middle at each station, for the quickest way.
  const std::vector<float>& Line() const { return line_; }
  const vehicle_sim::QVAI_WaypointInstance& Points() const { return points_; }
  /// That a quick car takes for a flying lap.
  float Seconds() const { return seconds_; }

 private:
  std::vector<float> line_;
  vehicle_sim::QVAI_WaypointInstance points_;
  float seconds_ = 0;
};

}  // namespace tracks
