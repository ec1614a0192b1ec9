#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/math/Vec.hpp"

namespace tracks {

/// Constrained Delaunay triangulation by incremental insertion and edge flips. Points are snapped to millimetres, so
/// that the predicates are exact in integer arithmetic.
class Triangulation {
 public:
  /// Points lie within 8 km of the origin.
  explicit Triangulation(std::vector<engine::Vec2> points);

  /// Forces an edge between two points. False if it would cross another constrained edge.
  bool ConstrainEdge(int a, int b);
  /// Marks the triangles reachable from `position` without crossing constrained edges.
  std::vector<bool> FloodFill(engine::Vec2 position) const;

  /// Clockwise with x to the right and y up. Triangles that touch the super-triangle are left out.
  std::vector<std::array<int, 3>> Triangles(const std::vector<bool>& without = {}) const;
  /// Duplicate points map to the index of the first.
  int CanonicalIndex(int point) const { return canonical_[static_cast<size_t>(point)]; }

 private:
  struct Point {
    int64_t x;
    int64_t y;
    bool operator==(const Point&) const = default;
  };
  /// Counter-clockwise; side k leads from vertex k to the next.
  struct Triangle {
    std::array<int, 3> vertices;
    std::array<int, 3> neighbours;  ///< triangle on the other side; -1 at the border
    std::array<bool, 3> constrained{};

    size_t CornerAt(int vertex) const;
    size_t SideTo(int neighbour) const;
  };
  struct Side {
    int triangle;
    size_t index;
  };
  struct Edge {
    int from;
    int to;
  };
  /// The way from a point towards another, up to the first point on it.
  struct Way {
    int end;
    std::vector<Edge> crossed;  ///< each from the way's right to its left
  };

  const Point& PointAt(int index) const { return points_[static_cast<size_t>(index)]; }
  Triangle& At(int index) { return triangles_[static_cast<size_t>(index)]; }
  const Triangle& At(int index) const { return triangles_[static_cast<size_t>(index)]; }
  int& IncidentTo(int point) { return incident_[static_cast<size_t>(point)]; }
  int ApexBeyond(Side side) const;

  int64_t Orientation(int a, int b, const Point& c) const;  ///< above 0: c lies to the left
  bool IsAhead(int a, int b, int point) const;              ///< on the line through a and b: on b's side of a
  bool IsInCircumcircle(const Triangle& triangle, int point) const;
  int Locate(const Point& position) const;
  std::optional<Side> FindEdge(Edge edge) const;
  std::optional<Way> FindWay(int a, int b) const;
  std::optional<Way> FollowWay(int a, int b, Side first) const;

  void Insert(int point);
  void Flip(Side side);
  void Legalize(std::vector<Side>& suspect);
  void ClearWay(int from, Way way);
  bool Constrain(Edge edge);

  std::vector<Point> points_;  ///< the last three form the super-triangle
  std::vector<int> canonical_;
  std::vector<Triangle> triangles_;
  std::vector<int> incident_;  ///< one triangle at each point
  mutable int last_ = 0;       ///< start of the next point location walk
};

}  // namespace tracks
