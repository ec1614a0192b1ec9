#pragma once
#include <optional>

#include "vehicle_sim/common/VehicleSim.hpp"
#include "vehicle_sim/paths/TrackPosition.hpp"

namespace vehicle_sim {

class QVAI_Main;
class Racecraft;

/// Out-of-bounds detection and respawning. It tracks where its car last drove inside the barriers, and resets the car
/// there when it has left the track or overturned. An AI-controlled car is also reset when it makes no progress. The
/// driver's own waypoint index can't serve for this: it only moves forwards, even while the car falls.
class TrackRecovery : public Component {
 public:
  FIELDS(TrackRecovery)
  FIELD(float, outOfBoundsTime, 1.25f);  ///< s outside the barriers, below the road or overturned before a reset
  FIELD(float, maxDepth, 4);             ///< m below the road's plane that still count as on the track
  FIELD(float, noProgressTime, 6);       ///< s before an AI-controlled car that gets no further is reset

  const TrackPosition& Position() const { return position_; }
  /// The waypoint to respawn at: far enough behind where the car last drove that a reset never gains distance.
  int RespawnWaypoint() const;

  void Start() override;
  void Physics() override;

 private:
  void UpdatePosition();
  bool IsOutOfBounds() const;
  bool HasStalled();
  void ResetStalledCar();
  /// The furthest of the stopped cars just ahead.
  std::optional<TrackPosition> FindBlockage() const;

  QVAI_Main* driver_ = nullptr;
  const Racecraft* racecraft_ = nullptr;
  Vec3 lastWorldPosition_;
  TrackPosition position_;
  TrackPosition lastDriven_;  ///< on the track, or further back if the car was thrown back since
  float timeOutOfBounds_ = 0;
  TrackPosition furthest_;  ///< since the last reset
  float timeWithoutProgress_ = 0;
  int seenResets_ = 0;
  std::optional<TrackPosition> lastStall_;
};

}  // namespace vehicle_sim
