#pragma once
#include "tracks/TrackDrawing.hpp"

namespace tracks {

/// An area's border as a closed polyline of short segments.
class Outline {
 public:
  explicit Outline(const Area& area);

  const std::vector<Vec2>& Points() const { return points_; }
  /// m, negative inside.
  float SignedDistance(Vec2 position) const;
  /// The polyline offset outwards, with mitred corners.
  std::vector<Vec2> Offset(float away) const;

 private:
  std::vector<Vec2> points_;
  float side_ = 1;  ///< -1 for clockwise winding
};

}  // namespace tracks
