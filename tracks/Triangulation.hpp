#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "engine/math/Vec.hpp"

namespace tracks {

/// Joins points of a plane to triangles that are as even as can be, but keeps given edges. Exact whatever the points:
/// they are rounded to a millimetre.
class Triangulation {
 public:
  /// Points lie within 8 km of the origin.
  explicit Triangulation(std::vector<engine::Vec2> points);

  /// No triangle crosses the straight line between two points afterwards. False when another kept edge crosses it.
  bool Keep(int a, int b);
  /// The triangles that can be reached from the one at `place` without crossing kept edges.
  std::vector<bool> Region(engine::Vec2 place) const;

  /// Corners run clockwise, seen with x to the right and y up. Those that touch no given point are left out.
  std::vector<std::array<int, 3>> Triangles(const std::vector<bool>& without = {}) const;
  /// The point's number; equal points share the first one's.
  int NumberOf(int point) const { return same_[static_cast<size_t>(point)]; }

 private:
  struct Point {
    int64_t x, y;
    bool operator==(const Point&) const = default;
  };
  /// Corners run against the clock; side k leads from corner k to the next one.
  struct Triangle {
    std::array<int, 3> corners;
    std::array<int, 3> beyond;  ///< triangle on the other side; -1 at the border
    std::array<bool, 3> kept{};
  };

  int64_t Turn(int a, int b, const Point& c) const;  ///< above 0: c lies to the left
  bool IsInCircle(const Triangle& triangle, int point) const;
  int Find(const Point& place) const;
  int SideOf(int triangle, int neighbour) const;
  void Insert(int point);
  void Flip(int triangle, int side);
  void Settle(std::vector<std::pair<int, int>>& doubtful);
  void Join(int triangle, int side, int other);

  std::vector<Point> points_;  ///< the last three surround all others
  std::vector<int> same_;
  std::vector<Triangle> triangles_;
  std::vector<int> around_;  ///< one triangle at each point
  mutable int last_ = 0;     ///< where the next search begins
};

}  // namespace tracks
