#include "engine/physics/TriangleTree.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#if defined(__SSE__)
#include <immintrin.h>
#endif

namespace engine {

namespace {

using Four = float __attribute__((vector_size(16)));
using FourInts = int32_t __attribute__((vector_size(16)));

Four All(float value) {
  return Four{value, value, value, value};
}

#if defined(__SSE__)  // the general forms below are right everywhere, but slower with g++ 12
Four Least(Four a, Four b) {
  return Four(_mm_min_ps(__m128(a), __m128(b)));
}
Four Greatest(Four a, Four b) {
  return Four(_mm_max_ps(__m128(a), __m128(b)));
}
unsigned Bits(FourInts mask) {
  return static_cast<unsigned>(_mm_movemask_ps(__m128(mask)));
}
#else
Four Least(Four a, Four b) {
  return a < b ? a : b;
}
Four Greatest(Four a, Four b) {
  return a > b ? a : b;
}
unsigned Bits(FourInts mask) {
  const FourInts one = mask & FourInts{1, 2, 4, 8};
  return static_cast<unsigned>(one[0] | one[1] | one[2] | one[3]);
}
#endif

}  // namespace

class TriangleTree::Builder {
 public:
  Builder(TriangleTree& tree, const std::vector<Vec3>& corners) : tree_(tree), corners_(corners) {
    items_.resize(corners.size() / 3);
    for (size_t i = 0; i < items_.size(); ++i) {
      items_[i].triangle = static_cast<int32_t>(i);
      for (size_t k = 0; k < 3; ++k) items_[i].extent.Add(corners[3 * i + k]);
    }
    const Range all(items_, 0, static_cast<int>(items_.size()));
    if (!items_.empty()) {
      tree.bounds_ = {{all.extent.low[0], all.extent.low[1], all.extent.low[2]},
                      {all.extent.high[0], all.extent.high[1], all.extent.high[2]}};
    }
    if (all.Count() > 4) {
      Make(all);
      return;
    }
    const int32_t root = AddNode();
    if (items_.empty()) return;
    const int32_t leaf = Make(all);
    SetChild(root, 0, leaf, all.extent);
  }

 private:
  /// A box that grows with what is added.
  struct Extent {
    float low[3] = {1e30f, 1e30f, 1e30f}, high[3] = {-1e30f, -1e30f, -1e30f};

    void Add(const Extent& other) {
      for (int a = 0; a < 3; ++a) {
        low[a] = std::min(low[a], other.low[a]);
        high[a] = std::max(high[a], other.high[a]);
      }
    }
    void Add(const Vec3& point) { Add({{point.x, point.y, point.z}, {point.x, point.y, point.z}}); }
    float Area() const {
      const float x = high[0] - low[0], y = high[1] - low[1], z = high[2] - low[2];
      return x < 0 ? 0 : x * y + y * z + z * x;
    }
  };

  struct Item {
    Extent extent;
    int32_t triangle;
  };

  struct Range {
    int first, last;
    Extent extent;

    Range(const std::vector<Item>& items, int from, int to) : first(from), last(to) {
      for (int i = from; i < to; ++i) extent.Add(items[i].extent);
    }
    int Count() const { return last - first; }
  };

  /// Cuts where the boxes of both sides have the least surface, the measure of how many rays will meet them.
  static int Split(std::vector<Item>& items, const Range& range) {
    constexpr int kBins = 16;
    float best = std::numeric_limits<float>::max(), from[3], scale[3];
    int axis = -1, cut = 0;
    const auto middle = [](const Item& item, int a) { return item.extent.low[a] + item.extent.high[a]; };
    for (int a = 0; a < 3; ++a) {
      float least = 1e30f, most = -1e30f;
      for (int i = range.first; i < range.last; ++i) {
        least = std::min(least, middle(items[i], a));
        most = std::max(most, middle(items[i], a));
      }
      from[a] = least;
      scale[a] = most > least ? kBins * 0.9999f / (most - least) : 0;
      if (most <= least) continue;
      Extent bins[kBins];
      int counts[kBins] = {};
      for (int i = range.first; i < range.last; ++i) {
        const int bin = static_cast<int>((middle(items[i], a) - least) * scale[a]);
        bins[bin].Add(items[i].extent);
        ++counts[bin];
      }
      float right[kBins];
      Extent sum;
      int count = 0;
      for (int k = kBins - 1; k > 0; --k) {
        sum.Add(bins[k]);
        count += counts[k];
        right[k] = sum.Area() * static_cast<float>(count);
      }
      sum = {};
      count = 0;
      for (int k = 0; k + 1 < kBins; ++k) {
        sum.Add(bins[k]);
        count += counts[k];
        const float cost = sum.Area() * static_cast<float>(count) + right[k + 1];
        if (count && count < range.Count() && cost < best) {
          best = cost;
          axis = a;
          cut = k;
        }
      }
    }
    if (axis < 0) return (range.first + range.last) / 2;
    const auto end = std::partition(items.begin() + range.first, items.begin() + range.last, [&](const Item& item) {
      return static_cast<int>((middle(item, axis) - from[axis]) * scale[axis]) <= cut;
    });
    return static_cast<int>(end - items.begin());
  }

  int32_t AddNode() {
    Node& node = tree_.nodes_.emplace_back();
    for (int k = 0; k < 6; ++k) node.bounds[k] = All(k < 3 ? 1e30f : -1e30f);
    for (int32_t& child : node.child) child = 0;
    return static_cast<int32_t>(tree_.nodes_.size() - 1);
  }
  void SetChild(int32_t node, int place, int32_t child, const Extent& extent) {
    tree_.nodes_[node].child[place] = child;
    for (int a = 0; a < 3; ++a) {
      tree_.nodes_[node].bounds[a][place] = extent.low[a];
      tree_.nodes_[node].bounds[a + 3][place] = extent.high[a];
    }
  }

  int32_t Make(const Range& range) {
    if (range.Count() <= 4) return MakeLeaf(range);
    std::vector<Range> parts = {range};
    while (parts.size() < 4) {  // the part with the largest surface is cut next
      int largest = -1;
      for (int i = 0; i < static_cast<int>(parts.size()); ++i)
        if (parts[i].Count() > 4 && (largest < 0 || parts[i].extent.Area() > parts[largest].extent.Area())) largest = i;
      if (largest < 0) break;
      const Range part = parts[largest];
      const int middle = Split(items_, part);
      parts[largest] = Range(items_, part.first, middle);
      parts.emplace_back(items_, middle, part.last);
    }
    const int32_t node = AddNode();
    for (int i = 0; i < static_cast<int>(parts.size()); ++i) SetChild(node, i, Make(parts[i]), parts[i].extent);
    return node;
  }

  int32_t MakeLeaf(const Range& range) {
    Leaf leaf{};
    for (int k = 0; k < 4; ++k) {
      leaf.index[k] = k < range.Count() ? items_[range.first + k].triangle : -1;
      if (leaf.index[k] < 0) continue;
      const Vec3* corner = &corners_[3 * static_cast<size_t>(leaf.index[k])];
      const auto set = [k](Four* to, const Vec3& from) {
        to[0][k] = from.x;
        to[1][k] = from.y;
        to[2][k] = from.z;
      };
      set(leaf.corner, corner[0]);
      set(leaf.toSecond, corner[1] - corner[0]);
      set(leaf.toThird, corner[2] - corner[0]);
    }
    tree_.leaves_.push_back(leaf);
    return ~static_cast<int32_t>(tree_.leaves_.size() - 1);
  }

  TriangleTree& tree_;
  const std::vector<Vec3>& corners_;
  std::vector<Item> items_;
};

TriangleTree::TriangleTree(const std::vector<Vec3>& corners) {
  Builder(*this, corners);
}

TriangleTree::Triangle TriangleTree::Leaf::Get(int k) const {
  const auto get = [k](const Four* from) { return Vec3{from[0][k], from[1][k], from[2][k]}; };
  return {get(corner), get(toSecond), get(toThird), index[k]};
}

void TriangleTree::Test(const Leaf& leaf, const Ray& ray, Hit& best) {
  const Four dx = All(ray.direction.x), dy = All(ray.direction.y), dz = All(ray.direction.z);
  const Four *a = leaf.toSecond, *b = leaf.toThird;
  const Four px = dy * b[2] - dz * b[1], py = dz * b[0] - dx * b[2], pz = dx * b[1] - dy * b[0];
  const Four determinant = a[0] * px + a[1] * py + a[2] * pz;  // 0 beside the ray, and in unused places
  const Four inverse = 1.0f / determinant;
  const Four sx = ray.from.x - leaf.corner[0], sy = ray.from.y - leaf.corner[1], sz = ray.from.z - leaf.corner[2];
  const Four u = (sx * px + sy * py + sz * pz) * inverse;
  const Four qx = sy * a[2] - sz * a[1], qy = sz * a[0] - sx * a[2], qz = sx * a[1] - sy * a[0];
  const Four v = (dx * qx + dy * qy + dz * qz) * inverse;
  const Four distance = (b[0] * qx + b[1] * qy + b[2] * qz) * inverse;
  constexpr float kOverlap = 1e-5f;  // closes the cracks between triangles
  const FourInts hit = (determinant != 0.0f) & (u >= -kOverlap) & (v >= -kOverlap) & (u + v <= 1 + kOverlap) &
                       (distance >= 0.0f) & (distance < best.distance);
  for (unsigned bits = Bits(hit); bits; bits &= bits - 1) {
    const int k = __builtin_ctz(bits);
    if (distance[k] >= best.distance) continue;
    best.distance = distance[k];
    best.triangle = leaf.index[k];
    const Triangle triangle = leaf.Get(k);
    const Vec3 normal = Cross(triangle.toSecond, triangle.toThird);
    best.normal = normal * ((Dot(normal, ray.direction) > 0 ? -1 : 1) / normal.Length());
  }
}

TriangleTree::Hit TriangleTree::Cast(const Ray& ray) const {
  const auto invert = [](float d) { return 1 / (std::abs(d) > 1e-20f ? d : std::copysign(1e-20f, d)); };
  const float inverse[3] = {invert(ray.direction.x), invert(ray.direction.y), invert(ray.direction.z)};
  const float from[3] = {ray.from.x, ray.from.y, ray.from.z};
  int enter[3], leave[3];  // the bounds that the ray passes first and last
  for (int a = 0; a < 3; ++a) {
    enter[a] = inverse[a] < 0 ? a + 3 : a;
    leave[a] = inverse[a] < 0 ? a : a + 3;
  }

  struct Open {
    int32_t place;
    float distance;
  } stack[kDeepest];
  int top = 0;
  stack[top++] = {0, 0};
  Hit best{.distance = ray.length, .triangle = -1, .normal = {}};
  while (top) {
    const Open open = stack[--top];
    if (open.distance > best.distance) continue;
    if (open.place < 0) {
      Test(leaves_[~open.place], ray, best);
      continue;
    }
    const Node& node = nodes_[open.place];
    const auto pass = [&](int a, int bound) { return (node.bounds[bound] - from[a]) * inverse[a]; };
    const Four in = Greatest(Greatest(pass(0, enter[0]), pass(1, enter[1])), Greatest(pass(2, enter[2]), All(0)));
    const Four out = Least(Least(pass(0, leave[0]), pass(1, leave[1])), Least(pass(2, leave[2]), All(best.distance)));
    const int base = top;
    for (unsigned bits = Bits(in <= out); bits; bits &= bits - 1) {  // the nearest child comes to lie on top
      const int k = __builtin_ctz(bits);
      int i = top++;
      for (; i > base && stack[i - 1].distance < in[k]; --i) stack[i] = stack[i - 1];
      stack[i] = {node.child[k], in[k]};
    }
  }
  return best;
}

int TriangleTree::PushChildren(int32_t place, const Box& box, int32_t* stack, int top) const {
  const Node& node = nodes_[place];
  const FourInts hit = (node.bounds[0] <= box.high.x) & (node.bounds[3] >= box.low.x) & (node.bounds[1] <= box.high.y) &
                       (node.bounds[4] >= box.low.y) & (node.bounds[2] <= box.high.z) & (node.bounds[5] >= box.low.z);
  for (unsigned bits = Bits(hit); bits; bits &= bits - 1) stack[top++] = node.child[__builtin_ctz(bits)];
  return top;
}

void TriangleTree::CastBundle(const Ray* rays, int count, Hit* hits) const {
  Box box;
  for (int i = 0; i < count; ++i)
    if (rays[i].length > 0) box.Add(rays[i]);
  int32_t stack[kDeepest];
  int top = 0;
  stack[top++] = 0;
  while (top) {
    const int32_t place = stack[--top];
    if (place >= 0) {
      top = PushChildren(place, box, stack, top);
      continue;
    }
    for (int i = 0; i < count; ++i)
      if (rays[i].length > 0) Test(leaves_[~place], rays[i], hits[i]);
  }
}

}  // namespace engine
