#pragma once
#include "engine/math/Quat.hpp"
#include "tracks/TrackDrawing.hpp"

namespace tracks {

/// Projects onto the ground plane.
inline Vec2 ToXZ(const Vec3& v) {
  return {v.x, v.z};
}

/// The road's centre line, sampled at stations about a metre apart, in driving order from the start line. It consists
/// of straights and arcs with eased curvature (similar to clothoids).
class Lap {
 public:
  struct Station {
    Vec3 position;
    Vec3 forward;          ///< unit vector, in driving direction
    Vec3 right;            ///< unit vector, level but for the banking
    float curvature = 0;   ///< 1 / radius in m, positive to the right
    float half = 0;        ///< m, half the road's width
    float crossSlope = 0;  ///< banking: m of rise per metre to the right
  };

  /// Errors go to the report, with their position: those of the layout, and later also unknown corners.
  Lap(const TrackDrawing& drawing, Report& report);

  float Length() const { return length_; }
  size_t Count() const { return stations_.size(); }
  const Station& At(size_t i) const { return stations_[i % stations_.size()]; }
  /// The station at a distance from the start line.
  size_t Index(float along) const;
  /// Between stations, all blended.
  Station Interpolate(float along) const;
  float Along(const LapPosition& position) const;  ///< m from the start line; 0 for an unknown corner
  std::string Name(float along) const;             ///< for messages: "Quarry +40"

  /// The surface point `metres` to the right of the centre line. Banking ends just beyond the road's edges.
  static Vec3 LateralPoint(const Station& station, float metres);
  Pose PoseAt(float along, float aside) const;
  bool IsClockwise() const;

 private:
  void BuildCentreLine(const TrackDrawing& drawing);
  void SetHeights(const TrackDrawing& drawing);
  void Check() const;

  Report& report_;
  std::vector<Station> stations_;
  std::vector<std::pair<std::string, float>> corners_;  ///< name and distance of each apex
  float length_ = 0;
};

}  // namespace tracks
