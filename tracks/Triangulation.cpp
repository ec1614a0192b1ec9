/*
 * Builds a triangulation point by point inside one huge triangle, then forces edges into it. The
 * constructor rounds the points to integers and passes them to Insert, which finds the triangle
 * with Locate, splits it and lets Legalize flip edges. ConstrainEdge works on the finished mesh:
 * FindWay lists the edges in the way, ClearWay flips them, and Constrain marks the result.
 * Neighbour links must stay mutual and incident_ must name a triangle that has the point, since
 * the walks rely on both. Locate stores its result in last_, so even the const FloodFill changes
 * the object.
 */
#include "tracks/Triangulation.hpp"

#include <algorithm>
#include <cmath>
#include <deque>
#include <numeric>

namespace tracks {

namespace {
constexpr double kUnits = 1000;       ///< per metre
// 40 km. At a height of 8 km the super-triangle is still 16 km wide to either side, so points in
// the permitted range lie inside it.
constexpr int64_t kFar = 40'000'000;  ///< units; extent of the super-triangle
}  // namespace

// The last corner is returned unchecked, so the vertex must belong to the triangle. SideTo does
// the same for neighbours.
size_t Triangulation::Triangle::CornerAt(int vertex) const {
  if (vertices[0] == vertex) return 0;
  return vertices[1] == vertex ? 1 : 2;
}

size_t Triangulation::Triangle::SideTo(int neighbour) const {
  if (neighbours[0] == neighbour) return 0;
  return neighbours[1] == neighbour ? 1 : 2;
}

/// The far corner of the triangle on the other side.
int Triangulation::ApexBeyond(Side side) const {
  // There must be a triangle beyond: a neighbour of -1 would be used as an index. Legalize checks
  // this first; FollowWay only crosses edges between points inside the super-triangle.
  const Triangle& beyond = At(At(side.triangle).neighbours[side.index]);
  return beyond.vertices[(beyond.SideTo(side.triangle) + 2) % 3];
}

// Cross product of a to b and a to c. For a (0, 0), b (10, 0) and c (5, 3) it is 10 * 3 - 0 * 5 =
// 30: left. Differences reach 80 million units, so a product is at most 6.4e15 and fits easily.
int64_t Triangulation::Orientation(int a, int b, const Point& c) const {
  const Point& p = PointAt(a);
  const Point& q = PointAt(b);
  return (q.x - p.x) * (c.y - p.y) - (q.y - p.y) * (c.x - p.x);
}

bool Triangulation::IsAhead(int a, int b, int point) const {
  const Point& start = PointAt(a);
  const Point& goal = PointAt(b);
  const Point& p = PointAt(point);
  return (p.x - start.x) * (goal.x - start.x) + (p.y - start.y) * (goal.y - start.y) > 0;
}

// Sign of the in-circle determinant, which requires counter-clockwise corners. For (0, 0), (2, 0),
// (0, 2), the point (1, 1) gives 8 and is inside, while (2, 2) gives 0. Points on the circle don't
// count, or Legalize could flip the same diagonal back and forth. The products exceed 64 bits.
bool Triangulation::IsInCircumcircle(const Triangle& triangle, int point) const {
  __extension__ using Wide = __int128;
  const Point& d = PointAt(point);
  int64_t x[3];
  int64_t y[3];
  Wide square[3];
  for (size_t k = 0; k < 3; ++k) {
    const Point& corner = PointAt(triangle.vertices[k]);
    x[k] = corner.x - d.x;
    y[k] = corner.y - d.y;
    square[k] = Wide{x[k]} * x[k] + Wide{y[k]} * y[k];
  }
  const auto cross = [&](size_t i, size_t k) { return Wide{x[i]} * y[k] - Wide{x[k]} * y[i]; };
  return square[0] * cross(1, 2) + square[1] * cross(2, 0) + square[2] * cross(0, 1) > 0;
}

Triangulation::Triangulation(std::vector<engine::Vec2> points) : canonical_(points.size()) {
  for (const engine::Vec2& point : points)
    points_.push_back(
        {std::llround(static_cast<double>(point.x) * kUnits), std::llround(static_cast<double>(point.y) * kUnits)});
  const int count = static_cast<int>(points.size());
  points_.insert(points_.end(), {{-kFar, -kFar}, {kFar, -kFar}, {0, kFar}});
  // Correct for the outer corners; Insert sets the entries of the others. A duplicate's entry
  // stays 0, so look up canonical indices only.
  incident_.assign(points_.size(), 0);
  triangles_.push_back({{count, count + 1, count + 2}, {-1, -1, -1}});

  // Insert in serpentine order, so that each point location walk is short.
  std::vector<int> order(points.size());
  std::iota(order.begin(), order.end(), 0);
  constexpr int64_t kColumn = 40'000;
  // Columns are 40 m wide and alternate between up and down: x = 50 m falls into column 1001,
  // which is odd and runs downwards. Adding kFar avoids rounding towards zero on both sides of the
  // origin. The index comes last to make the order unique and to insert the first of several
  // duplicates before the rest, which makes it the canonical one.
  const auto key = [&](int i) {
    const Point& point = PointAt(i);
    const int64_t column = (point.x + kFar) / kColumn;
    return std::array<int64_t, 4>{column, column % 2 ? -point.y : point.y, point.x, i};
  };
  std::sort(order.begin(), order.end(), [&](int a, int b) { return key(a) < key(b); });
  for (const int point : order) Insert(point);
}

int Triangulation::Locate(const Point& position) const {
  int at = last_;
  for (size_t steps = 0; steps < triangles_.size() * 2; ++steps) {
    const Triangle& triangle = At(at);
    int out = -1;
    for (size_t k = 0; k < 3; ++k) {
      const size_t side = (k + steps) % 3;  // vary the first edge, or the walk could cycle
      if (Orientation(triangle.vertices[side], triangle.vertices[(side + 1) % 3], position) < 0) {
        out = triangle.neighbours[side];
        break;
      }
    }
    // Either no side has the position on its right, so it is inside or on an edge, or the walk has
    // reached the border.
    if (out < 0) return last_ = at;
    at = out;
  }
  return last_ = at;
}

/// Swaps the diagonal of the two triangles beside an edge.
void Triangulation::Flip(Side side) {
  const int triangle = side.triangle;
  Triangle& a = At(triangle);
  const int other = a.neighbours[side.index];
  Triangle& b = At(other);
  const size_t s = side.index;
  const size_t t = b.SideTo(triangle);
  const size_t s1 = (s + 1) % 3;
  const size_t s2 = (s + 2) % 3;
  const size_t t1 = (t + 1) % 3;
  const size_t t2 = (t + 2) % 3;
  const int apexA = a.vertices[s2];
  const int apexB = b.vertices[t2];
  const int from = a.vertices[s];
  const int to = a.vertices[s1];
  // The old edge led from `from` to `to`, with apexA on its left and apexB on its right. In both
  // new triangles the new diagonal is side 2 and the outer edges are sides 0 and 1, which Legalize
  // relies on.
  const Triangle newA{
      {apexA, from, apexB}, {a.neighbours[s2], b.neighbours[t1], other}, {a.constrained[s2], b.constrained[t1], false}};
  const Triangle newB{{apexB, to, apexA},
                      {b.neighbours[t2], a.neighbours[s1], triangle},
                      {b.constrained[t2], a.constrained[s1], false}};
  const auto replaceNeighbour = [this](int of, int before, int now) {
    if (of >= 0) At(of).neighbours[At(of).SideTo(before)] = now;
  };
  // Two outer edges change their triangle, so the neighbours there need new links. This has to
  // happen before a and b are overwritten.
  replaceNeighbour(b.neighbours[t1], other, triangle);
  replaceNeighbour(a.neighbours[s1], triangle, other);
  a = newA;
  b = newB;
  IncidentTo(apexA) = IncidentTo(from) = triangle;
  IncidentTo(apexB) = IncidentTo(to) = other;
}

/// Lawson's algorithm: flips edges until the Delaunay condition holds.
void Triangulation::Legalize(std::vector<Side>& suspect) {
  while (!suspect.empty()) {
    const Side side = suspect.back();
    suspect.pop_back();
    const Triangle& triangle = At(side.triangle);
    const int other = triangle.neighbours[side.index];
    if (other < 0 || triangle.constrained[side.index]) continue;
    if (!IsInCircumcircle(triangle, ApexBeyond(side))) continue;
    Flip(side);
    // The outer sides of the new pair; side 2 is the diagonal just made.
    for (const size_t k : {0u, 1u}) {
      suspect.push_back({side.triangle, k});
      suspect.push_back({other, k});
    }
  }
}

void Triangulation::Insert(int point) {
  const Point& position = PointAt(point);
  canonical_[static_cast<size_t>(point)] = point;
  const int at = Locate(position);
  // A copy, because the triangle is overwritten and the resize may move the storage.
  const Triangle old = At(at);
  std::optional<size_t> edge;  // on which the point lies
  for (size_t k = 0; k < 3; ++k) {
    const int corner = old.vertices[k];
    if (PointAt(corner) == position) {
      canonical_[static_cast<size_t>(point)] = corner;
      return;
    }
    if (Orientation(corner, old.vertices[(k + 1) % 3], position) == 0) edge = k;
  }
  // Split into three. If the point lies on an edge, one is degenerate, and flipping that edge removes it.
  const int second = static_cast<int>(triangles_.size());
  const int third = second + 1;
  const std::array<int, 3> parts{at, second, third};
  triangles_.resize(triangles_.size() + 2);
  std::vector<Side> suspect;
  // Part k keeps the old side k as its side 0 and has the new point as its last corner. Part 0
  // reuses the old index, so its outer neighbour's link is still right.
  for (size_t k = 0; k < 3; ++k) {
    At(parts[k]) = {{old.vertices[k], old.vertices[(k + 1) % 3], point},
                    {old.neighbours[k], parts[(k + 1) % 3], parts[(k + 2) % 3]},
                    {old.constrained[k], false, false}};
    if (old.neighbours[k] >= 0 && parts[k] != at) {
      Triangle& neighbour = At(old.neighbours[k]);
      neighbour.neighbours[neighbour.SideTo(at)] = parts[k];
    }
    IncidentTo(old.vertices[k]) = parts[k];
    suspect.push_back({parts[k], 0});
  }
  IncidentTo(point) = at;
  if (edge && old.neighbours[*edge] >= 0) {
    // The flat part and the triangle beyond the edge become two proper ones, making four around
    // the point. Flipping renumbers sides, so the collected ones are dropped and all sides of the
    // four are queued.
    Flip({parts[*edge], 0});
    suspect.clear();
    for (const int triangle : {parts[0], parts[1], parts[2], old.neighbours[*edge]})
      for (const size_t k : {0u, 1u, 2u}) suspect.push_back({triangle, k});
  }
  Legalize(suspect);
}

/// The side of a triangle that leads along the edge in its direction, if there is one.
std::optional<Triangulation::Side> Triangulation::FindEdge(Edge edge) const {
  // Turns counter-clockwise around the start by crossing the side that leads back to it. The step
  // limit ends the search when no triangle has the edge.
  int at = incident_[static_cast<size_t>(edge.from)];
  for (size_t steps = 0; steps < triangles_.size() && at >= 0; ++steps) {
    const Triangle& triangle = At(at);
    const size_t corner = triangle.CornerAt(edge.from);
    if (triangle.vertices[(corner + 1) % 3] == edge.to) return Side{at, corner};
    at = triangle.neighbours[(corner + 2) % 3];
  }
  return std::nullopt;
}

std::optional<Triangulation::Way> Triangulation::FindWay(int a, int b) const {
  // Circle around a to find the triangle through which the way leaves.
  const int begin = incident_[static_cast<size_t>(a)];
  int at = begin;
  do {
    const Triangle& triangle = At(at);
    const size_t corner = triangle.CornerAt(a);
    const int right = triangle.vertices[(corner + 1) % 3];
    const int left = triangle.vertices[(corner + 2) % 3];
    // Testing the right corner for lying on the line is enough, as each left corner is the next
    // triangle's right one. Otherwise the way leaves where it has one corner strictly on either
    // side.
    const int64_t toRight = Orientation(a, b, PointAt(right));
    if (toRight == 0 && IsAhead(a, b, right)) return Way{right, {}};
    if (toRight < 0 && Orientation(a, b, PointAt(left)) > 0) return FollowWay(a, b, {at, (corner + 1) % 3});
    at = triangle.neighbours[(corner + 2) % 3];
  } while (at >= 0 && at != begin);
  return std::nullopt;
}

/// Collects the edges that the way crosses, from the first on.
std::optional<Triangulation::Way> Triangulation::FollowWay(int a, int b, Side first) const {
  std::vector<Edge> crossed;
  for (Side side = first;;) {
    const Triangle& triangle = At(side.triangle);
    if (triangle.constrained[side.index]) return std::nullopt;
    const Edge edge{triangle.vertices[side.index], triangle.vertices[(side.index + 1) % 3]};
    crossed.push_back(edge);
    const int apex = ApexBeyond(side);
    const int64_t turn = Orientation(a, b, PointAt(apex));
    if (turn == 0) return Way{apex, crossed};
    const int next = triangle.neighbours[side.index];
    // An apex on the right replaces the edge's right end, one on the left its left end. The next
    // crossed side starts at whichever corner is now on the right, which keeps the edges running
    // from right to left.
    side = {next, At(next).CornerAt(turn < 0 ? apex : edge.from)};
  }
}

/// Flips the crossed edges away (Sloan's method). One whose quad isn't convex is retried later.
void Triangulation::ClearWay(int from, Way way) {
  constexpr size_t kMaxTries = 100'000;
  std::deque<Edge> crossed(way.crossed.begin(), way.crossed.end());
  for (size_t tries = 0; !crossed.empty() && tries < kMaxTries; ++tries) {
    const Edge edge = crossed.front();
    crossed.pop_front();
    // Queued edges exist, as an edge is only flipped after it has left the queue.
    const Side side = *FindEdge(edge);
    const int apexA = At(side.triangle).vertices[(side.index + 2) % 3];
    const int apexB = ApexBeyond(side);
    const int64_t atFrom = Orientation(apexA, apexB, PointAt(edge.from));
    const int64_t atTo = Orientation(apexA, apexB, PointAt(edge.to));
    // The edge's ends must lie strictly on opposite sides of the new diagonal, or the flip would
    // create a flat or inverted triangle. Flips of other edges can change the quad before the next
    // try.
    if ((atFrom > 0) == (atTo > 0) || atFrom == 0 || atTo == 0) {
      crossed.push_back(edge);
      continue;
    }
    Flip(side);
    const int64_t sideA = Orientation(from, way.end, PointAt(apexA));
    const int64_t sideB = Orientation(from, way.end, PointAt(apexB));
    // The new diagonal may still cross the way and then has to be flipped too. One that ends at
    // either end of the way has an orientation of 0 and is done.
    if (sideA != 0 && sideB != 0 && (sideA > 0) != (sideB > 0)) crossed.push_back({apexA, apexB});
  }
}

/// Marks an existing edge in both triangles.
bool Triangulation::Constrain(Edge edge) {
  const std::optional<Side> side = FindEdge(edge);
  if (!side) return false;
  Triangle& triangle = At(side->triangle);
  triangle.constrained[side->index] = true;
  const int other = triangle.neighbours[side->index];
  // FollowWay, FloodFill and Legalize check only the side they come from, so both triangles need
  // the mark.
  if (other >= 0) At(other).constrained[At(other).SideTo(side->triangle)] = true;
  return true;
}

bool Triangulation::ConstrainEdge(int a, int b) {
  const int goal = CanonicalIndex(b);
  // Each round constrains the piece up to the next point on the line: with a point halfway, the
  // edge becomes two. Pieces already marked stay so if a later one fails. Duplicates of one point
  // need no edge and give true.
  for (int at = CanonicalIndex(a); at != goal;) {
    const std::optional<Way> way = FindWay(at, goal);
    if (!way) return false;
    ClearWay(at, *way);
    if (!Constrain({at, way->end})) return false;
    at = way->end;
  }
  return true;
}

std::vector<bool> Triangulation::FloodFill(engine::Vec2 position) const {
  // Indexed like triangles_, as Triangles expects for `without`. Later flips reuse these indices
  // for other shapes, so constrain all edges before filling.
  std::vector<bool> reached(triangles_.size());
  std::vector<int> open{Locate({std::llround(static_cast<double>(position.x) * kUnits),
                                std::llround(static_cast<double>(position.y) * kUnits)})};
  reached[static_cast<size_t>(open[0])] = true;
  while (!open.empty()) {
    const Triangle& triangle = At(open.back());
    open.pop_back();
    for (size_t k = 0; k < 3; ++k)
      if (const int next = triangle.neighbours[k];
          next >= 0 && !triangle.constrained[k] && !reached[static_cast<size_t>(next)]) {
        reached[static_cast<size_t>(next)] = true;
        open.push_back(next);
      }
  }
  return reached;
}

std::vector<std::array<int, 3>> Triangulation::Triangles(const std::vector<bool>& without) const {
  std::vector<std::array<int, 3>> wanted;
  // canonical_ covers only the given points, so higher indices belong to the super-triangle.
  const int given = static_cast<int>(canonical_.size());
  for (size_t i = 0; i < triangles_.size(); ++i) {
    const auto& [a, b, c] = triangles_[i].vertices;
    // Swapping the last two corners turns the internal counter-clockwise order into the clockwise
    // one promised to callers.
    if ((without.empty() || !without[i]) && a < given && b < given && c < given) wanted.push_back({a, c, b});
  }
  return wanted;
}

}  // namespace tracks
