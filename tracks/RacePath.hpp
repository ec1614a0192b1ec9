#pragma once
#include "tracks/Lap.hpp"
#include "vehicle_sim/paths/QVAI_WaypointInstance.hpp"

namespace tracks {

/// The AI's waypoints: centre line, racing lines and speed profile.
class RacePath {
 public:
  explicit RacePath(const Lap& lap);

  /// The racing line's lateral offset at each station, m to the right.
  const std::vector<float>& Line() const { return line_; }
  const vehicle_sim::QVAI_WaypointInstance& Points() const { return points_; }
  /// Estimated flying lap time of a fast car.
  float Seconds() const { return seconds_; }

 private:
  void StoreLine(const std::vector<float>& offsets, size_t stations);

  std::vector<float> line_;
  vehicle_sim::QVAI_WaypointInstance points_;
  float seconds_ = 0;
};

}  // namespace tracks
