#pragma once
#include <cstdint>
#include <vector>

#include "engine/physics/Ray.hpp"

namespace engine {

/// A four-wide BVH (SIMD) over a static triangle mesh: four children per node and up to four triangles per leaf.
/// Built with the binned surface area heuristic (SAH). Queries are thread-safe.
class TriangleBvh {
 public:
  struct Triangle {
    Vec3 vertex;
    Vec3 edge1;  ///< from the first vertex to the second
    Vec3 edge2;  ///< from the first vertex to the third
    int32_t index;
  };
  struct Hit {
    float distance;
    int32_t triangle = -1;  ///< -1 on a miss
    Vec3 normal;            ///< faces the ray's origin
  };

  /// Takes three vertices per triangle.
  explicit TriangleBvh(const std::vector<Vec3>& vertices);

  /// The nearest hit within the ray's length.
  Hit Cast(const Ray& ray) const;
  /// Packet traversal for coherent rays, such as those of one wheel. Existing nearer hits in `hits` are kept.
  void CastBundle(const Ray* rays, int count, Hit* hits) const;
  /// Visits the triangles of every leaf that overlaps the box, a superset of the triangles that do.
  template <class F>
  void VisitBox(const Box& box, const F& visit) const {
    int32_t stack[kStackSize];
    int top = 0;
    stack[top++] = 0;
    while (top) {
      const int32_t nodeIndex = stack[--top];
      if (nodeIndex >= 0) {
        top = PushChildren(nodeIndex, box, stack, top);
        continue;
      }
      const Leaf& leaf = leaves_[~nodeIndex];
      for (int k = 0; k < 4 && leaf.index[k] >= 0; ++k) visit(leaf.Get(k));
    }
  }
  const Box& Bounds() const { return bounds_; }

 private:
  static constexpr int kStackSize = 128;
  using Float4 = float __attribute__((vector_size(16)));
  using Int4 = int32_t __attribute__((vector_size(16)));

  struct alignas(64) Node {  // two cache lines, never three
    Float4 bounds[6];        ///< the children's AABBs: min x, y, z, then max x, y, z
    int32_t child[4];        ///< a node index, or if negative the leaf index ~child
  };
  struct Leaf {
    Float4 vertex[3];
    Float4 edge1[3];
    Float4 edge2[3];
    int32_t index[4];
    Triangle Get(int k) const;
  };
  class Builder;

  static void IntersectLeaf(const Leaf& leaf, const Ray& ray, Hit& best);
  int PushChildren(int32_t node, const Box& box, int32_t* stack, int top) const;

  std::vector<Node> nodes_;
  std::vector<Leaf> leaves_;
  Box bounds_{{}, {}};
};

}  // namespace engine
