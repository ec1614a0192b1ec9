#pragma once
#include "tracks/TrackDrawing.hpp"

namespace tracks {

/// The border of an area of the drawing, in short straight pieces.
class Outline {
 public:
  explicit Outline(const Area& area);

  const std::vector<Vec2>& Points() const { return points_; }
  /// m outside the area; below 0 inside.
  float Away(Vec2 place) const;
  /// The same border, so many m further out.
  std::vector<Vec2> Around(float away) const;

 private:
  std::vector<Vec2> points_;
  float side_ = 1;  ///< -1 when its corners run clockwise
};

}  // namespace tracks
