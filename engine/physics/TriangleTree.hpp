#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/physics/Ray.hpp"

namespace engine {

/// The triangles of a surface that never changes its shape, sorted for rays: four boxes a node, four triangles a leaf,
/// tested together. After it is built, any number of threads may ask at once.
class TriangleTree {
 public:
  struct Triangle {
    Vec3 corner, toSecond, toThird;
    int32_t index;
  };
  struct Hit {
    float distance;
    int32_t triangle = -1;  ///< none was hit
    Vec3 normal;            ///< towards the side the ray came from
  };
  struct Box {
    Vec3 low{1e30f, 1e30f, 1e30f}, high{-1e30f, -1e30f, -1e30f};
    void Add(const Vec3& point) {
      low = {std::min(low.x, point.x), std::min(low.y, point.y), std::min(low.z, point.z)};
      high = {std::max(high.x, point.x), std::max(high.y, point.y), std::max(high.z, point.z)};
    }
    void Add(const Ray& ray) {
      Add(ray.from);
      Add(ray.from + ray.direction * ray.length);
    }
  };

  /// Three corners for each triangle.
  explicit TriangleTree(const std::vector<Vec3>& corners);

  /// The nearest hit within the ray's length.
  Hit Cast(const Ray& ray) const;
  /// Rays that lie close together, such as those of one wheel: one walk for all. Hits that were nearer stay.
  void CastBundle(const Ray* rays, int count, Hit* hits) const;
  /// All triangles whose leaf meets the box: a few more than those that lie in it.
  template <class F>
  void VisitBox(const Box& box, const F& visit) const {
    int32_t stack[kDeepest];
    int top = 0;
    stack[top++] = 0;
    while (top) {
      const int32_t place = stack[--top];
      if (place >= 0) {
        top = PushChildren(place, box, stack, top);
        continue;
      }
      const Leaf& leaf = leaves_[~place];
      for (int k = 0; k < 4 && leaf.index[k] >= 0; ++k) visit(leaf.Get(k));
    }
  }
  const Box& Bounds() const { return bounds_; }

 private:
  static constexpr int kDeepest = 128;
  using Four = float __attribute__((vector_size(16)));
  using FourInts = int32_t __attribute__((vector_size(16)));

  struct Node {
    Four bounds[6];    ///< low x, y, z, high x, y, z of each child
    int32_t child[4];  ///< below 0: the leaf ~child
  };
  struct Leaf {
    Four corner[3], toSecond[3], toThird[3];
    int32_t index[4];
    Triangle Get(int k) const;
  };
  class Builder;

  static void Test(const Leaf& leaf, const Ray& ray, Hit& best);
  int PushChildren(int32_t node, const Box& box, int32_t* stack, int top) const;

  std::vector<Node> nodes_;
  std::vector<Leaf> leaves_;
  Box bounds_{{}, {}};
};

}  // namespace engine
