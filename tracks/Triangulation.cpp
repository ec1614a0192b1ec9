#include "tracks/Triangulation.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace tracks {

namespace {
constexpr double kUnits = 1000;       ///< per metre
constexpr int64_t kFar = 40'000'000;  ///< units; extent of the super-triangle
}  // namespace

int64_t Triangulation::Orientation(int a, int b, const Point& c) const {
  const Point& p = points_[static_cast<size_t>(a)];
  const Point& q = points_[static_cast<size_t>(b)];
  return (q.x - p.x) * (c.y - p.y) - (q.y - p.y) * (c.x - p.x);
}

bool Triangulation::IsInCircumcircle(const Triangle& triangle, int point) const {
  __extension__ using Wide = __int128;
  const Point& d = points_[static_cast<size_t>(point)];
  int64_t x[3];
  int64_t y[3];
  Wide square[3];
  for (size_t k = 0; k < 3; ++k) {
    const Point& corner = points_[static_cast<size_t>(triangle.vertices[k])];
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
  incident_.assign(points_.size(), 0);
  triangles_.push_back({{count, count + 1, count + 2}, {-1, -1, -1}});

  // Insert in serpentine order, so that each point location walk is short.
  std::vector<int> order(points.size());
  std::iota(order.begin(), order.end(), 0);
  constexpr int64_t kColumn = 40'000;
  const auto key = [&](int i) {
    const Point& point = points_[static_cast<size_t>(i)];
    const int64_t column = (point.x + kFar) / kColumn;
    return std::array<int64_t, 4>{column, column % 2 ? -point.y : point.y, point.x, i};
  };
  std::sort(order.begin(), order.end(), [&](int a, int b) { return key(a) < key(b); });
  for (const int point : order) Insert(point);
}

int Triangulation::SideOf(int triangle, int neighbour) const {
  const Triangle& one = triangles_[static_cast<size_t>(triangle)];
  if (one.neighbours[0] == neighbour) return 0;
  return one.neighbours[1] == neighbour ? 1 : 2;
}

int Triangulation::Locate(const Point& position) const {
  int at = last_;
  for (size_t steps = 0; steps < triangles_.size() * 2; ++steps) {
    const Triangle& triangle = triangles_[static_cast<size_t>(at)];
    int out = -1;
    for (size_t k = 0; k < 3; ++k) {
      const size_t side = (k + steps) % 3;  // vary the first edge, or the walk could cycle
      if (Orientation(triangle.vertices[side], triangle.vertices[(side + 1) % 3], position) < 0) {
        out = triangle.neighbours[side];
        break;
      }
    }
    if (out < 0) return last_ = at;
    at = out;
  }
  return last_ = at;
}

void Triangulation::Link(int triangle, int side, int other) {
  triangles_[static_cast<size_t>(triangle)].neighbours[static_cast<size_t>(side)] = other;
}

/// Swaps the diagonal of the two triangles beside an edge.
void Triangulation::Flip(int triangle, int side) {
  Triangle& a = triangles_[static_cast<size_t>(triangle)];
  const int other = a.neighbours[static_cast<size_t>(side)];
  Triangle& b = triangles_[static_cast<size_t>(other)];
  const auto s = static_cast<size_t>(side);
  const auto t = static_cast<size_t>(SideOf(other, triangle));
  const size_t s1 = (s + 1) % 3;
  const size_t s2 = (s + 2) % 3;
  const size_t t1 = (t + 1) % 3;
  const size_t t2 = (t + 2) % 3;
  const int apexA = a.vertices[s2];
  const int apexB = b.vertices[t2];
  const int from = a.vertices[s];
  const int to = a.vertices[s1];
  const Triangle newA{
      {apexA, from, apexB}, {a.neighbours[s2], b.neighbours[t1], other}, {a.constrained[s2], b.constrained[t1], false}};
  const Triangle newB{{apexB, to, apexA},
                      {b.neighbours[t2], a.neighbours[s1], triangle},
                      {b.constrained[t2], a.constrained[s1], false}};
  if (b.neighbours[t1] >= 0) Link(b.neighbours[t1], SideOf(b.neighbours[t1], other), triangle);
  if (a.neighbours[s1] >= 0) Link(a.neighbours[s1], SideOf(a.neighbours[s1], triangle), other);
  a = newA;
  b = newB;
  incident_[static_cast<size_t>(apexA)] = incident_[static_cast<size_t>(from)] = triangle;
  incident_[static_cast<size_t>(apexB)] = incident_[static_cast<size_t>(to)] = other;
}

/// Lawson's algorithm: flips edges until the Delaunay condition holds.
void Triangulation::Legalize(std::vector<std::pair<int, int>>& suspect) {
  while (!suspect.empty()) {
    const auto [triangle, side] = suspect.back();
    suspect.pop_back();
    const Triangle& one = triangles_[static_cast<size_t>(triangle)];
    const int other = one.neighbours[static_cast<size_t>(side)];
    if (other < 0 || one.constrained[static_cast<size_t>(side)]) continue;
    const int apex =
        triangles_[static_cast<size_t>(other)].vertices[static_cast<size_t>(SideOf(other, triangle) + 2) % 3];
    if (!IsInCircumcircle(one, apex)) continue;
    Flip(triangle, side);
    for (const int k : {0, 1}) {
      suspect.push_back({triangle, k});
      suspect.push_back({other, k});
    }
  }
}

void Triangulation::Insert(int point) {
  const Point& position = points_[static_cast<size_t>(point)];
  canonical_[static_cast<size_t>(point)] = point;
  const int at = Locate(position);
  const Triangle old = triangles_[static_cast<size_t>(at)];
  int edge = -1;
  for (int k = 0; k < 3; ++k) {
    const int corner = old.vertices[static_cast<size_t>(k)];
    if (points_[static_cast<size_t>(corner)] == position) {
      canonical_[static_cast<size_t>(point)] = corner;
      return;
    }
    if (Orientation(corner, old.vertices[static_cast<size_t>(k + 1) % 3], position) == 0) edge = k;
  }
  // Split into three. If the point lies on an edge, one is degenerate, and flipping that edge removes it.
  const int second = static_cast<int>(triangles_.size());
  const int third = second + 1;
  const std::array<int, 3> parts{at, second, third};
  triangles_.resize(triangles_.size() + 2);
  std::vector<std::pair<int, int>> suspect;
  for (size_t k = 0; k < 3; ++k) {
    triangles_[static_cast<size_t>(parts[k])] = {{old.vertices[k], old.vertices[(k + 1) % 3], point},
                                                 {old.neighbours[k], parts[(k + 1) % 3], parts[(k + 2) % 3]},
                                                 {old.constrained[k], false, false}};
    if (old.neighbours[k] >= 0 && parts[k] != at) Link(old.neighbours[k], SideOf(old.neighbours[k], at), parts[k]);
    incident_[static_cast<size_t>(old.vertices[k])] = parts[k];
    suspect.push_back({parts[k], 0});
  }
  incident_[static_cast<size_t>(point)] = at;
  if (edge >= 0 && old.neighbours[static_cast<size_t>(edge)] >= 0) {
    const int flat = parts[static_cast<size_t>(edge)];
    const int other = old.neighbours[static_cast<size_t>(edge)];
    Flip(flat, 0);
    suspect.clear();
    for (const int triangle : {parts[0], parts[1], parts[2], other})
      for (const int k : {0, 1, 2}) suspect.push_back({triangle, k});
  }
  Legalize(suspect);
}

bool Triangulation::ConstrainEdge(int a, int b) {
  a = CanonicalIndex(a);
  b = CanonicalIndex(b);
  while (a != b) {
    // Circle around a to find the triangle through which the segment leaves.
    const int begin = incident_[static_cast<size_t>(a)];
    int at = begin;
    int end = b;
    bool isThere = false;
    const Point goal = points_[static_cast<size_t>(b)];
    const Point start = points_[static_cast<size_t>(a)];
    const auto isAhead = [&](int corner) {
      const Point& p = points_[static_cast<size_t>(corner)];
      return (p.x - start.x) * (goal.x - start.x) + (p.y - start.y) * (goal.y - start.y) > 0;
    };
    std::vector<std::pair<int, int>> crossed;  ///< edges, by their ends
    do {
      const Triangle& triangle = triangles_[static_cast<size_t>(at)];
      size_t k = 0;
      while (triangle.vertices[k] != a) ++k;
      const int left = triangle.vertices[(k + 2) % 3];
      const int right = triangle.vertices[(k + 1) % 3];
      const int64_t toRight = Orientation(a, b, points_[static_cast<size_t>(right)]);
      const int64_t toLeft = Orientation(a, b, points_[static_cast<size_t>(left)]);
      if (toRight == 0 && isAhead(right)) {
        isThere = true;
        end = right;
        break;
      }
      if (toRight < 0 && toLeft > 0) {
        crossed.push_back({right, left});
        break;
      }
      at = triangle.neighbours[(k + 2) % 3];
      if (at < 0) return false;
    } while (at != begin);

    if (!isThere) {
      if (crossed.empty()) return false;
      // All further edges that the line crosses.
      int from = at;
      while (true) {
        const auto [right, left] = crossed.back();
        const Triangle& triangle = triangles_[static_cast<size_t>(from)];
        size_t side = 0;
        while (!(triangle.vertices[side] == right && triangle.vertices[(side + 1) % 3] == left)) ++side;
        if (triangle.constrained[side]) return false;
        const int next = triangle.neighbours[side];
        const int apex =
            triangles_[static_cast<size_t>(next)].vertices[static_cast<size_t>(SideOf(next, from) + 2) % 3];
        const int64_t turn = Orientation(a, b, points_[static_cast<size_t>(apex)]);
        if (turn == 0) {
          end = apex;
          break;
        }
        crossed.push_back(turn < 0 ? std::pair(apex, left) : std::pair(right, apex));
        from = next;
      }
      // Flip them away (Sloan's method); an edge whose quad isn't convex is retried later.
      for (size_t tries = 0; !crossed.empty() && tries < 100'000; ++tries) {
        const auto [p, q] = crossed.front();
        crossed.erase(crossed.begin());
        int triangle = incident_[static_cast<size_t>(p)];
        size_t side = 0;
        while (true) {
          const Triangle& one = triangles_[static_cast<size_t>(triangle)];
          for (side = 0; one.vertices[side] != p; ++side) {
          }
          if (one.vertices[(side + 1) % 3] == q) break;
          triangle = one.neighbours[(side + 2) % 3];
        }
        const Triangle& one = triangles_[static_cast<size_t>(triangle)];
        const int other = one.neighbours[side];
        const int apexA = one.vertices[(side + 2) % 3];
        const int apexB =
            triangles_[static_cast<size_t>(other)].vertices[static_cast<size_t>(SideOf(other, triangle) + 2) % 3];
        const int64_t atP = Orientation(apexA, apexB, points_[static_cast<size_t>(p)]);
        const int64_t atQ = Orientation(apexA, apexB, points_[static_cast<size_t>(q)]);
        if ((atP > 0) == (atQ > 0) || atP == 0 || atQ == 0) {
          crossed.push_back({p, q});
          continue;
        }
        Flip(triangle, static_cast<int>(side));
        const int64_t sideA = Orientation(a, end, points_[static_cast<size_t>(apexA)]);
        const int64_t sideB = Orientation(a, end, points_[static_cast<size_t>(apexB)]);
        if (sideA != 0 && sideB != 0 && (sideA > 0) != (sideB > 0)) crossed.push_back({apexA, apexB});
      }
    }
    // Mark the edge from both sides.
    int triangle = incident_[static_cast<size_t>(a)];
    for (size_t guard = 0; guard < triangles_.size(); ++guard) {
      Triangle& one = triangles_[static_cast<size_t>(triangle)];
      size_t k = 0;
      while (one.vertices[k] != a) ++k;
      if (one.vertices[(k + 1) % 3] == end) {
        one.constrained[k] = true;
        if (one.neighbours[k] >= 0)
          triangles_[static_cast<size_t>(one.neighbours[k])]
              .constrained[static_cast<size_t>(SideOf(one.neighbours[k], triangle))] = true;
        break;
      }
      triangle = one.neighbours[(k + 2) % 3];
      if (triangle < 0) return false;
    }
    a = end;
  }
  return true;
}

std::vector<bool> Triangulation::FloodFill(engine::Vec2 position) const {
  std::vector<bool> reached(triangles_.size());
  std::vector<int> open{Locate({std::llround(static_cast<double>(position.x) * kUnits),
                                std::llround(static_cast<double>(position.y) * kUnits)})};
  reached[static_cast<size_t>(open[0])] = true;
  while (!open.empty()) {
    const Triangle& triangle = triangles_[static_cast<size_t>(open.back())];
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
  const int given = static_cast<int>(canonical_.size());
  for (size_t i = 0; i < triangles_.size(); ++i) {
    const auto& [a, b, c] = triangles_[i].vertices;
    if ((without.empty() || !without[i]) && a < given && b < given && c < given) wanted.push_back({a, c, b});
  }
  return wanted;
}

}  // namespace tracks
