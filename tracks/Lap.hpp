#pragma once
#include "engine/math/Quat.hpp"
#include "tracks/TrackDrawing.hpp"

namespace tracks {

/// As seen from above.
inline Vec2 Flat(const Vec3& v) {
  return {v.x, v.z};
}

/// The middle of the road, about every metre, from the start line on in driving order.
class Lap {
 public:
  struct Station {
    Vec3 place;
    Vec3 ahead, right;  ///< of length 1; right is level
    float bend = 0;     ///< 1 / radius in m, above 0 to the right
    float half = 0;     ///< m, half the road's width
    float tilt = 0;     ///< rise to the right, m for each metre
  };

  /// What can't be built goes to the report, with its place.
  Lap(const TrackDrawing& drawing, Report& report);

  float Length() const { return length_; }
  size_t Count() const { return stations_.size(); }
  const Station& At(size_t i) const { return stations_[i % stations_.size()]; }
  /// Metres along the lap to the number of the station there.
  size_t Index(float along) const;
  /// Between stations, all blended.
  Station Between(float along) const;
  float Along(const LapPlace& place) const;  ///< m from the line; 0 for a corner that isn't there, see the report
  std::string Name(float along) const;       ///< of the nearest corner, with the distance to it

  /// On the road's surface; beyond its edges the tilt ends.
  static Vec3 Aside(const Station& station, float metres);
  Pose PoseAt(float along, float aside) const;
  bool IsClockwise() const;

 private:
  struct Shape;
  void Lay(const TrackDrawing& drawing, Report& report);
  void Measure();
  void SetHeights(const TrackDrawing& drawing);
  void Check(const TrackDrawing& drawing, Report& report) const;

  std::vector<Station> stations_;
  std::vector<std::pair<std::string, float>> corners_;  ///< names, and where their middles lie
  float length_ = 0;
  Report* report_ = nullptr;
};

}  // namespace tracks
