/*
 * Sorts the edges of a triangle list into those a body can hit and mere seams. Corners are first
 * joined by place, so that triangles that list their corners separately still find their common
 * edges. The edges are then sorted, and the size of each group of equal ones, with the bend
 * between two triangles, decides.
 */
#include "engine/physics/SurfaceEdges.hpp"

#include <algorithm>
#include <array>
#include <numeric>
#include <tuple>

namespace engine {

SurfaceEdges::SurfaceEdges(const std::vector<Vec3>& corners) : real(corners.size() / 3), border(corners.size() / 3) {
  const auto place = [&](int corner) { return std::tie(corners[corner].x, corners[corner].y, corners[corner].z); };
  const auto next = [](int corner) { return corner % 3 == 2 ? corner - 2 : corner + 1; };

  std::vector<int> order(corners.size()), joined(corners.size());
  std::iota(order.begin(), order.end(), 0);
  std::sort(order.begin(), order.end(), [&](int a, int b) { return place(a) < place(b); });
  // Equal places are neighbours in this order, so a whole run takes over the number of its first
  // corner.
  for (size_t i = 0; i < order.size(); ++i)
    joined[order[i]] = i && place(order[i]) == place(order[i - 1]) ? joined[order[i - 1]] : order[i];

  using Edge = std::array<int, 3>;  // both ends, the lower one first, and the corner where it begins
  std::vector<Edge> edges(corners.size());
  for (int i = 0; i < static_cast<int>(corners.size()); ++i)
    edges[i] = {std::min(joined[i], joined[next(i)]), std::max(joined[i], joined[next(i)]), i};
  std::sort(edges.begin(), edges.end());

  const auto normal = [&](int triangle) {
    const Vec3* corner = &corners[3 * static_cast<size_t>(triangle)];
    const Vec3 cross = Cross(corner[1] - corner[0], corner[2] - corner[0]);
    return cross / std::max(cross.Length(), 1e-12f);
  };
  const auto isSmooth = [&](int a, int b) {
    constexpr float kRidge = 0.9f;  // cosine of the steepest step that still counts as smooth
    const Vec3 upwards = normal(a / 3);
    // From the shared edge to the corner off it: if that lies above the first triangle's plane,
    // the two form a hollow.
    const Vec3 toThird = corners[next(next(b))] - corners[b];
    return Dot(upwards, normal(b / 3)) > kRidge || Dot(upwards, toThird) > 0;  // flat, or a hollow
  };
  for (size_t i = 0, end; i < edges.size(); i = end) {
    for (end = i; end < edges.size() && edges[end][0] == edges[i][0] && edges[end][1] == edges[i][1];) ++end;
    if (end - i == 2 && isSmooth(edges[i][2], edges[i + 1][2])) continue;
    for (size_t k = i; k < end; ++k) {
      const int corner = edges[k][2];
      // Corner 7 begins an edge of triangle 2 at its corner 1, so the mask is 2.
      const auto bit = static_cast<uint8_t>(1 << corner % 3);
      real[corner / 3] |= bit;
      if (end - i == 1) border[corner / 3] |= bit;
    }
  }
}

}  // namespace engine
