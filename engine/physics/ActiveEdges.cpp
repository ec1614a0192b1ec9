/*
 * Finds the edges that triangles share and marks those that stay active. Sorting by position gives
 * coinciding vertices one number, and sorting edges by these numbers puts all copies of an edge
 * side by side, so each run of copies is judged once.
 */
#include "engine/physics/ActiveEdges.hpp"

#include <algorithm>
#include <array>
#include <numeric>
#include <tuple>

namespace engine {

ActiveEdges::ActiveEdges(const std::vector<Vec3>& vertices)
    : active(vertices.size() / 3), boundary(vertices.size() / 3) {
  const auto position = [&](int vertex) {
    return std::tie(vertices[vertex].x, vertices[vertex].y, vertices[vertex].z);
  };
  const auto next = [](int vertex) { return vertex % 3 == 2 ? vertex - 2 : vertex + 1; };

  std::vector<int> order(vertices.size());
  std::vector<int> welded(vertices.size());
  std::iota(order.begin(), order.end(), 0);
  // Positions must match exactly to be welded; there is no tolerance.
  std::sort(order.begin(), order.end(), [&](int a, int b) { return position(a) < position(b); });
  for (size_t i = 0; i < order.size(); ++i)
    welded[order[i]] = i && position(order[i]) == position(order[i - 1]) ? welded[order[i - 1]] : order[i];

  using Edge = std::array<int, 3>;  // the welded end vertices in ascending order, then the unwelded start vertex
  std::vector<Edge> edges(vertices.size());
  for (int i = 0; i < static_cast<int>(vertices.size()); ++i)
    edges[i] = {std::min(welded[i], welded[next(i)]), std::max(welded[i], welded[next(i)]), i};
  std::sort(edges.begin(), edges.end());

  const auto normal = [&](int triangle) {
    const Vec3* vertex = &vertices[3 * static_cast<size_t>(triangle)];
    const Vec3 cross = Cross(vertex[1] - vertex[0], vertex[2] - vertex[0]);
    return cross / std::max(cross.Length(), 1e-12f);
  };
  // `a` and `b` are the start vertices of the same edge in two triangles. The fold is concave if
  // b's opposite corner lies in front of a's face.
  const auto isSmooth = [&](int a, int b) {
    constexpr float kSmoothCosine = 0.9f;  // cosine of the largest dihedral angle that counts as smooth
    const Vec3 faceNormal = normal(a / 3);
    const Vec3 toOpposite = vertices[next(next(b))] - vertices[b];
    return Dot(faceNormal, normal(b / 3)) > kSmoothCosine || Dot(faceNormal, toOpposite) > 0;  // flat or concave
  };
  for (size_t i = 0, end; i < edges.size(); i = end) {
    for (end = i; end < edges.size() && edges[end][0] == edges[i][0] && edges[end][1] == edges[i][1];) ++end;
    // Only an edge shared by exactly two triangles can be smooth. One shared by three or more is
    // active but not boundary.
    if (end - i == 2 && isSmooth(edges[i][2], edges[i + 1][2])) continue;
    for (size_t k = i; k < end; ++k) {
      const int vertex = edges[k][2];
      const auto bit = static_cast<uint8_t>(1 << vertex % 3);
      active[vertex / 3] |= bit;
      if (end - i == 1) boundary[vertex / 3] |= bit;
    }
  }
}

}  // namespace engine
