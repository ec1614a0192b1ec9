#include "tracks/Triangulation.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace tracks {

namespace {
constexpr double kUnits = 1000;       ///< in a metre
constexpr int64_t kFar = 40'000'000;  ///< units, where the corners around everything lie
}  // namespace

int64_t Triangulation::Turn(int a, int b, const Point& c) const {
  const Point &p = points_[static_cast<size_t>(a)], &q = points_[static_cast<size_t>(b)];
  return (q.x - p.x) * (c.y - p.y) - (q.y - p.y) * (c.x - p.x);
}

bool Triangulation::IsInCircle(const Triangle& triangle, int point) const {
  __extension__ using Wide = __int128;
  const Point& d = points_[static_cast<size_t>(point)];
  int64_t x[3], y[3];
  Wide square[3];
  for (size_t k = 0; k < 3; ++k) {
    const Point& corner = points_[static_cast<size_t>(triangle.corners[k])];
    x[k] = corner.x - d.x;
    y[k] = corner.y - d.y;
    square[k] = Wide{x[k]} * x[k] + Wide{y[k]} * y[k];
  }
  const auto cross = [&](size_t i, size_t k) { return Wide{x[i]} * y[k] - Wide{x[k]} * y[i]; };
  return square[0] * cross(1, 2) + square[1] * cross(2, 0) + square[2] * cross(0, 1) > 0;
}

Triangulation::Triangulation(std::vector<engine::Vec2> points) : same_(points.size()) {
  for (const engine::Vec2& point : points)
    points_.push_back(
        {std::llround(static_cast<double>(point.x) * kUnits), std::llround(static_cast<double>(point.y) * kUnits)});
  const int count = static_cast<int>(points.size());
  points_.insert(points_.end(), {{-kFar, -kFar}, {kFar, -kFar}, {0, kFar}});
  around_.assign(points_.size(), 0);
  triangles_.push_back({{count, count + 1, count + 2}, {-1, -1, -1}});

  // Neighbours after each other, so that each search is short: in columns, up and down by turns.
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
  return one.beyond[0] == neighbour ? 0 : one.beyond[1] == neighbour ? 1 : 2;
}

int Triangulation::Find(const Point& place) const {
  int at = last_;
  for (size_t steps = 0; steps < triangles_.size() * 2; ++steps) {
    const Triangle& triangle = triangles_[static_cast<size_t>(at)];
    int out = -1;
    for (size_t k = 0; k < 3; ++k) {
      const size_t side = (k + steps) % 3;  // not always the same first, or searches could go round in circles
      if (Turn(triangle.corners[side], triangle.corners[(side + 1) % 3], place) < 0) {
        out = triangle.beyond[side];
        break;
      }
    }
    if (out < 0) return last_ = at;
    at = out;
  }
  return last_ = at;
}

void Triangulation::Join(int triangle, int side, int other) {
  triangles_[static_cast<size_t>(triangle)].beyond[static_cast<size_t>(side)] = other;
}

/// Swaps the diagonal of the two triangles beside an edge.
void Triangulation::Flip(int triangle, int side) {
  Triangle& a = triangles_[static_cast<size_t>(triangle)];
  const int other = a.beyond[static_cast<size_t>(side)];
  Triangle& b = triangles_[static_cast<size_t>(other)];
  const auto s = static_cast<size_t>(side), t = static_cast<size_t>(SideOf(other, triangle));
  const size_t s1 = (s + 1) % 3, s2 = (s + 2) % 3, t1 = (t + 1) % 3, t2 = (t + 2) % 3;
  const int apexA = a.corners[s2], apexB = b.corners[t2], from = a.corners[s], to = a.corners[s1];
  const Triangle newA{{apexA, from, apexB}, {a.beyond[s2], b.beyond[t1], other}, {a.kept[s2], b.kept[t1], false}};
  const Triangle newB{{apexB, to, apexA}, {b.beyond[t2], a.beyond[s1], triangle}, {b.kept[t2], a.kept[s1], false}};
  if (b.beyond[t1] >= 0) Join(b.beyond[t1], SideOf(b.beyond[t1], other), triangle);
  if (a.beyond[s1] >= 0) Join(a.beyond[s1], SideOf(a.beyond[s1], triangle), other);
  a = newA;
  b = newB;
  around_[static_cast<size_t>(apexA)] = around_[static_cast<size_t>(from)] = triangle;
  around_[static_cast<size_t>(apexB)] = around_[static_cast<size_t>(to)] = other;
}

/// Flips edges until no triangle's circle holds another point.
void Triangulation::Settle(std::vector<std::pair<int, int>>& doubtful) {
  while (!doubtful.empty()) {
    const auto [triangle, side] = doubtful.back();
    doubtful.pop_back();
    const Triangle& one = triangles_[static_cast<size_t>(triangle)];
    const int other = one.beyond[static_cast<size_t>(side)];
    if (other < 0 || one.kept[static_cast<size_t>(side)]) continue;
    const int apex =
        triangles_[static_cast<size_t>(other)].corners[static_cast<size_t>(SideOf(other, triangle) + 2) % 3];
    if (!IsInCircle(one, apex)) continue;
    Flip(triangle, side);
    for (const int k : {0, 1}) {
      doubtful.push_back({triangle, k});
      doubtful.push_back({other, k});
    }
  }
}

void Triangulation::Insert(int point) {
  const Point& place = points_[static_cast<size_t>(point)];
  same_[static_cast<size_t>(point)] = point;
  const int at = Find(place);
  const Triangle old = triangles_[static_cast<size_t>(at)];
  int edge = -1;
  for (int k = 0; k < 3; ++k) {
    const int corner = old.corners[static_cast<size_t>(k)];
    if (points_[static_cast<size_t>(corner)] == place) {
      same_[static_cast<size_t>(point)] = corner;
      return;
    }
    if (Turn(corner, old.corners[static_cast<size_t>(k + 1) % 3], place) == 0) edge = k;
  }
  // The triangle becomes three. On an edge one of them is flat: flipping that edge takes it away.
  const int second = static_cast<int>(triangles_.size()), third = second + 1;
  const std::array<int, 3> parts{at, second, third};
  triangles_.resize(triangles_.size() + 2);
  std::vector<std::pair<int, int>> doubtful;
  for (size_t k = 0; k < 3; ++k) {
    triangles_[static_cast<size_t>(parts[k])] = {{old.corners[k], old.corners[(k + 1) % 3], point},
                                                 {old.beyond[k], parts[(k + 1) % 3], parts[(k + 2) % 3]},
                                                 {old.kept[k], false, false}};
    if (old.beyond[k] >= 0 && parts[k] != at) Join(old.beyond[k], SideOf(old.beyond[k], at), parts[k]);
    around_[static_cast<size_t>(old.corners[k])] = parts[k];
    doubtful.push_back({parts[k], 0});
  }
  around_[static_cast<size_t>(point)] = at;
  if (edge >= 0 && old.beyond[static_cast<size_t>(edge)] >= 0) {
    const int flat = parts[static_cast<size_t>(edge)], other = old.beyond[static_cast<size_t>(edge)];
    Flip(flat, 0);
    doubtful.clear();
    for (const int triangle : {parts[0], parts[1], parts[2], other})
      for (const int k : {0, 1, 2}) doubtful.push_back({triangle, k});
  }
  Settle(doubtful);
}

bool Triangulation::Keep(int a, int b) {
  a = NumberOf(a);
  b = NumberOf(b);
  while (a != b) {
    // Around a, until the triangle that the line leaves through.
    const int begin = around_[static_cast<size_t>(a)];
    int at = begin, end = b;
    bool isThere = false;
    const Point goal = points_[static_cast<size_t>(b)], start = points_[static_cast<size_t>(a)];
    const auto isAhead = [&](int corner) {
      const Point& p = points_[static_cast<size_t>(corner)];
      return (p.x - start.x) * (goal.x - start.x) + (p.y - start.y) * (goal.y - start.y) > 0;
    };
    std::vector<std::pair<int, int>> crossed;  ///< edges, by their ends
    do {
      const Triangle& triangle = triangles_[static_cast<size_t>(at)];
      size_t k = 0;
      while (triangle.corners[k] != a) ++k;
      const int left = triangle.corners[(k + 2) % 3], right = triangle.corners[(k + 1) % 3];
      const int64_t toRight = Turn(a, b, points_[static_cast<size_t>(right)]),
                    toLeft = Turn(a, b, points_[static_cast<size_t>(left)]);
      if (toRight == 0 && isAhead(right)) {
        isThere = true;
        end = right;
        break;
      }
      if (toRight < 0 && toLeft > 0) {
        crossed.push_back({right, left});
        break;
      }
      at = triangle.beyond[(k + 2) % 3];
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
        while (!(triangle.corners[side] == right && triangle.corners[(side + 1) % 3] == left)) ++side;
        if (triangle.kept[side]) return false;
        const int next = triangle.beyond[side];
        const int apex = triangles_[static_cast<size_t>(next)].corners[static_cast<size_t>(SideOf(next, from) + 2) % 3];
        const int64_t turn = Turn(a, b, points_[static_cast<size_t>(apex)]);
        if (turn == 0) {
          end = apex;
          break;
        }
        crossed.push_back(turn < 0 ? std::pair(apex, left) : std::pair(right, apex));
        from = next;
      }
      // Flip them out of the way; one whose two triangles don't make a convex shape waits for the others.
      for (size_t tries = 0; !crossed.empty() && tries < 100'000; ++tries) {
        const auto [p, q] = crossed.front();
        crossed.erase(crossed.begin());
        int triangle = around_[static_cast<size_t>(p)];
        size_t side = 0;
        while (true) {
          const Triangle& one = triangles_[static_cast<size_t>(triangle)];
          for (side = 0; one.corners[side] != p; ++side) {
          }
          if (one.corners[(side + 1) % 3] == q) break;
          triangle = one.beyond[(side + 2) % 3];
        }
        const Triangle& one = triangles_[static_cast<size_t>(triangle)];
        const int other = one.beyond[side];
        const int apexA = one.corners[(side + 2) % 3],
                  apexB = triangles_[static_cast<size_t>(other)]
                              .corners[static_cast<size_t>(SideOf(other, triangle) + 2) % 3];
        const int64_t atP = Turn(apexA, apexB, points_[static_cast<size_t>(p)]),
                      atQ = Turn(apexA, apexB, points_[static_cast<size_t>(q)]);
        if ((atP > 0) == (atQ > 0) || atP == 0 || atQ == 0) {
          crossed.push_back({p, q});
          continue;
        }
        Flip(triangle, static_cast<int>(side));
        const int64_t sideA = Turn(a, end, points_[static_cast<size_t>(apexA)]),
                      sideB = Turn(a, end, points_[static_cast<size_t>(apexB)]);
        if (sideA != 0 && sideB != 0 && (sideA > 0) != (sideB > 0)) crossed.push_back({apexA, apexB});
      }
    }
    // Mark the edge from both sides.
    int triangle = around_[static_cast<size_t>(a)];
    for (size_t guard = 0; guard < triangles_.size(); ++guard) {
      Triangle& one = triangles_[static_cast<size_t>(triangle)];
      size_t k = 0;
      while (one.corners[k] != a) ++k;
      if (one.corners[(k + 1) % 3] == end) {
        one.kept[k] = true;
        if (one.beyond[k] >= 0)
          triangles_[static_cast<size_t>(one.beyond[k])].kept[static_cast<size_t>(SideOf(one.beyond[k], triangle))] =
              true;
        break;
      }
      triangle = one.beyond[(k + 2) % 3];
      if (triangle < 0) return false;
    }
    a = end;
  }
  return true;
}

std::vector<bool> Triangulation::Region(engine::Vec2 place) const {
  std::vector<bool> reached(triangles_.size());
  std::vector<int> open{
      Find({std::llround(static_cast<double>(place.x) * kUnits), std::llround(static_cast<double>(place.y) * kUnits)})};
  reached[static_cast<size_t>(open[0])] = true;
  while (!open.empty()) {
    const Triangle& triangle = triangles_[static_cast<size_t>(open.back())];
    open.pop_back();
    for (size_t k = 0; k < 3; ++k)
      if (const int next = triangle.beyond[k]; next >= 0 && !triangle.kept[k] && !reached[static_cast<size_t>(next)]) {
        reached[static_cast<size_t>(next)] = true;
        open.push_back(next);
      }
  }
  return reached;
}

std::vector<std::array<int, 3>> Triangulation::Triangles(const std::vector<bool>& without) const {
  std::vector<std::array<int, 3>> wanted;
  const int given = static_cast<int>(same_.size());
  for (size_t i = 0; i < triangles_.size(); ++i) {
    const auto& [a, b, c] = triangles_[i].corners;
    if ((without.empty() || !without[i]) && a < given && b < given && c < given) wanted.push_back({a, c, b});
  }
  return wanted;
}

}  // namespace tracks
