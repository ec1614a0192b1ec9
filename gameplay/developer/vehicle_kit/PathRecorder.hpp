#pragma once
#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace gameplay {

/// Records the followed car's speed and position at each waypoint that it passes, and writes recordings into the
/// presets that its driver uses. Only the loaded path changes; nothing is saved.
class PathRecorder : public engine::Component {
 public:
  FIELDS(PathRecorder)
  bool recordingWaypointSpeed = false;
  bool recordingWaypointNavigator = false;

  struct Sample {
    float speed = 0;        ///< fraction of the car's top speed; 0: none
    engine::Vec3 position;  ///< zero: none
  };
  /// The followed car's driver; null while there is none on a path. The other methods need one.
  vehicle_sim::QVAI_Main* Driver() const;
  size_t Waypoint() const;  ///< the one that it passed last
  Sample Live() const;
  std::vector<Sample>& Recording();  ///< for each waypoint of its current path

  void PreviewRecordedSpeedElements();
  void PreviewRecordedNavigatorElements();
  void ResetRecordedSpeedElements();
  void ResetRecordedNavigatorElements();
  void ComeBack();  ///< stops recording and puts the car back, to try a stretch again

  void Physics() override;

 private:
  float& PresetSpeed(size_t waypoint) const;
  engine::Vec3& PresetPosition(size_t waypoint) const;
  void RecolorPath() const;

  std::map<int, std::vector<Sample>> recordings_;  ///< by path
  std::optional<size_t> lastWaypoint_;
};

}  // namespace gameplay
