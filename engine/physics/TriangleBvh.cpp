#include "engine/physics/TriangleBvh.hpp"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <limits>
#include <optional>
#if defined(__SSE__)
#include <immintrin.h>
#endif

namespace engine {

namespace {

using Float4 = float __attribute__((vector_size(16)));
using Int4 = int32_t __attribute__((vector_size(16)));

Float4 Splat(float value) {
  return Float4{value, value, value, value};
}

#if defined(__SSE__)  // the portable versions below are slower with g++ 12
Float4 Min(Float4 a, Float4 b) {
  return Float4(_mm_min_ps(__m128(a), __m128(b)));
}
Float4 Max(Float4 a, Float4 b) {
  return Float4(_mm_max_ps(__m128(a), __m128(b)));
}
unsigned MoveMask(Int4 mask) {
  return static_cast<unsigned>(_mm_movemask_ps(__m128(mask)));
}
#else
Float4 Min(Float4 a, Float4 b) {
  return a < b ? a : b;
}
Float4 Max(Float4 a, Float4 b) {
  return a > b ? a : b;
}
unsigned MoveMask(Int4 mask) {
  const Int4 one = mask & Int4{1, 2, 4, 8};
  return static_cast<unsigned>(one[0] | one[1] | one[2] | one[3]);
}
#endif

/// The lanes of a node, as a bit mask, whose AABBs overlap the box.
template <class Node>
unsigned OverlapMask(const Node& node, const Box& box) {
  return MoveMask((node.bounds[0] <= box.high.x) & (node.bounds[3] >= box.low.x) & (node.bounds[1] <= box.high.y) &
                  (node.bounds[4] >= box.low.y) & (node.bounds[2] <= box.high.z) & (node.bounds[5] >= box.low.z));
}

template <class Node>
int PushOverlapping(const Node& node, const Box& box, int32_t* stack, int top) {
  for (unsigned bits = OverlapMask(node, box); bits; bits &= bits - 1) stack[top++] = node.child[__builtin_ctz(bits)];
  return top;
}

/// Counts the BVHs built. A new one may have the address of an old one, so caches don't outlive a count.
std::atomic<uint32_t> bvhCount = 0;

/// A direct-mapped cache of the leaves near recently queried cells of a loose grid on the ground plane. Cars query the
/// same few cells of every mesh dozens of times in a row. The leaves keep the order of the tree, so a query gives the
/// same result with and without the cache.
class LeafCache {
 public:
  /// `maxBoxSize` is that of the queries. The smaller the cells and the queries, the fewer leaves each has to test.
  explicit LeafCache(float maxBoxSize) : maxBoxSize_(maxBoxSize) {}

  /// Four leaves, laid out like a node.
  struct Packet {
    Float4 bounds[6];
    int32_t child[4];
  };

  bool Covers(const Box& box) const {
    constexpr float kMaxCoordinate = 1e5f;  // m; also rules out empty boxes and NaN
    return box.high.x - box.low.x < maxBoxSize_ && box.high.z - box.low.z < maxBoxSize_ &&
           std::abs(box.low.x) < kMaxCoordinate && std::abs(box.low.z) < kMaxCoordinate;
  }

  template <class Node>
  const std::vector<Packet>& PacketsAround(const std::vector<Node>& nodes, const Box& box) {
    const Key key{nodes.data(), bvhCount.load(std::memory_order_relaxed), CellOf(box.low.x), CellOf(box.low.z)};
    constexpr uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;  // Fibonacci hashing
    const uint64_t cell = static_cast<uint64_t>(key.x) << 32 ^ static_cast<uint64_t>(key.z) << 16;
    Entry& entry = entries_[(cell + reinterpret_cast<uintptr_t>(key.tree)) * kGoldenRatio >> (64 - kIndexBits)];
    if (entry.key == key) return entry.packets;
    entry.key = key;
    entry.packets.clear();
    constexpr float kFar = 1e29f;  // short of the bounds of unused lanes
    const Vec3 corner{static_cast<float>(key.x) * kCellSize, -kFar, static_cast<float>(key.z) * kCellSize};
    const float looseSize = kCellSize + maxBoxSize_ + 0.1f;  // with room for rounding
    int count = 0;
    Gather(nodes, 0, {corner, {corner.x + looseSize, kFar, corner.z + looseSize}}, entry.packets, count);
    return entry.packets;
  }

 private:
  static constexpr int kIndexBits = 10;

  struct Key {
    const void* tree = nullptr;
    uint32_t bvhCount = 0;
    int x = 0;
    int z = 0;
    bool operator==(const Key&) const = default;
  };
  struct Entry {
    Key key;
    std::vector<Packet> packets;
  };

  int CellOf(float coordinate) const {
    const int truncated = static_cast<int>(coordinate / kCellSize);
    return truncated - (coordinate < static_cast<float>(truncated) * kCellSize);
  }

  template <class Node>
  static void Gather(const std::vector<Node>& nodes, int32_t nodeIndex, const Box& box, std::vector<Packet>& packets,
                     int& count) {
    const Node& node = nodes[nodeIndex];
    for (unsigned bits = OverlapMask(node, box); bits; bits &= bits - 1) {
      const int from = __builtin_ctz(bits);
      if (node.child[from] >= 0) {
        Gather(nodes, node.child[from], box, packets, count);
        continue;
      }
      const int to = count++ % 4;
      if (to == 0) std::ranges::fill(packets.emplace_back().bounds, Splat(1e30f));  // unused lanes overlap nothing
      packets.back().child[to] = node.child[from];
      for (int k = 0; k < 6; ++k) packets.back().bounds[k][to] = node.bounds[k][from];
    }
  }

  static constexpr float kCellSize = 8;  ///< m
  const float maxBoxSize_;               ///< m
  std::vector<Entry> entries_{1 << kIndexBits};
};

}  // namespace

class TriangleBvh::Builder {
 public:
  Builder(TriangleBvh& bvh, const std::vector<Vec3>& vertices) : bvh_(bvh), vertices_(vertices) {
    items_.resize(vertices.size() / 3);
    for (size_t i = 0; i < items_.size(); ++i) {
      items_[i].triangle = static_cast<int32_t>(i);
      for (size_t k = 0; k < 3; ++k) items_[i].bounds.Add(vertices[3 * i + k]);
    }
  }

  void Build() {
    const Range all(items_, 0, static_cast<int>(items_.size()));
    if (!items_.empty()) {
      bvh_.bounds_ = {{all.bounds.low[0], all.bounds.low[1], all.bounds.low[2]},
                      {all.bounds.high[0], all.bounds.high[1], all.bounds.high[2]}};
    }
    if (all.Count() > 4) {
      BuildNode(all);
      return;
    }
    const int32_t root = AddNode();
    if (items_.empty()) return;
    const int32_t leaf = BuildNode(all);
    SetChild(root, 0, leaf, all.bounds);
  }

 private:
  /// An AABB indexed by axis.
  struct Aabb {
    float low[3] = {1e30f, 1e30f, 1e30f};
    float high[3] = {-1e30f, -1e30f, -1e30f};

    void Add(const Aabb& other) {
      for (int a = 0; a < 3; ++a) {
        low[a] = std::min(low[a], other.low[a]);
        high[a] = std::max(high[a], other.high[a]);
      }
    }
    void Add(const Vec3& point) { Add({{point.x, point.y, point.z}, {point.x, point.y, point.z}}); }
    float Area() const {
      const float x = high[0] - low[0];
      const float y = high[1] - low[1];
      const float z = high[2] - low[2];
      return x < 0 ? 0 : x * y + y * z + z * x;
    }
  };

  struct Item {
    Aabb bounds;
    int32_t triangle;
  };

  struct Range {
    int first;
    int last;
    Aabb bounds;

    Range(const std::vector<Item>& items, int from, int to) : first(from), last(to) {
      for (int i = from; i < to; ++i) bounds.Add(items[i].bounds);
    }
    int Count() const { return last - first; }
  };

  static constexpr int kBins = 16;

  /// Sorts triangles into equal bins along one axis, by their centroids.
  struct Binning {
    int axis;
    float from;
    float scale;  ///< 0 when all centroids coincide

    Binning(const std::vector<Item>& items, const Range& range, int along) : axis(along) {
      float minimum = 1e30f;
      float maximum = -1e30f;
      for (int i = range.first; i < range.last; ++i) {
        minimum = std::min(minimum, Centroid(items[i]));
        maximum = std::max(maximum, Centroid(items[i]));
      }
      constexpr float kJustBelowOne = 0.9999f;  // keeps the last centroid inside the last bin
      from = minimum;
      scale = maximum > minimum ? kBins * kJustBelowOne / (maximum - minimum) : 0;
    }
    float Centroid(const Item& item) const { return item.bounds.low[axis] + item.bounds.high[axis]; }  // doubled
    int BinOf(const Item& item) const { return static_cast<int>((Centroid(item) - from) * scale); }
  };

  /// A way to divide a range: at the end of a bin.
  struct Cut {
    float cost = std::numeric_limits<float>::max();
    int lastBin = 0;
  };

  /// The cut with the lowest cost by the surface area heuristic.
  static Cut CheapestCut(const std::vector<Item>& items, const Range& range, const Binning& binning) {
    Aabb bins[kBins];
    int counts[kBins] = {};
    for (int i = range.first; i < range.last; ++i) {
      const int bin = binning.BinOf(items[i]);
      bins[bin].Add(items[i].bounds);
      ++counts[bin];
    }
    float rightCost[kBins];
    Aabb sum;
    int count = 0;
    for (int k = kBins - 1; k > 0; --k) {
      sum.Add(bins[k]);
      count += counts[k];
      rightCost[k] = sum.Area() * static_cast<float>(count);
    }
    Cut best;
    sum = {};
    count = 0;
    for (int k = 0; k + 1 < kBins; ++k) {
      sum.Add(bins[k]);
      count += counts[k];
      const float cost = sum.Area() * static_cast<float>(count) + rightCost[k + 1];
      if (count && count < range.Count() && cost < best.cost) best = {cost, k};
    }
    return best;
  }

  /// Partitions the range at the cheapest cut of all axes, and returns where the second half starts.
  static int Split(std::vector<Item>& items, const Range& range) {
    Cut best;
    std::optional<Binning> chosen;
    for (int axis = 0; axis < 3; ++axis) {
      const Binning binning(items, range, axis);
      if (binning.scale == 0) continue;
      const Cut cut = CheapestCut(items, range, binning);
      if (cut.cost >= best.cost) continue;
      best = cut;
      chosen = binning;
    }
    if (!chosen) return (range.first + range.last) / 2;
    const auto end = std::partition(items.begin() + range.first, items.begin() + range.last,
                                    [&](const Item& item) { return chosen->BinOf(item) <= best.lastBin; });
    return static_cast<int>(end - items.begin());
  }

  int32_t AddNode() {
    Node& node = bvh_.nodes_.emplace_back();
    for (int k = 0; k < 6; ++k) node.bounds[k] = Splat(k < 3 ? 1e30f : -1e30f);
    for (int32_t& child : node.child) child = 0;
    return static_cast<int32_t>(bvh_.nodes_.size() - 1);
  }
  void SetChild(int32_t node, int lane, int32_t child, const Aabb& bounds) {
    bvh_.nodes_[node].child[lane] = child;
    for (int a = 0; a < 3; ++a) {
      bvh_.nodes_[node].bounds[a][lane] = bounds.low[a];
      bvh_.nodes_[node].bounds[a + 3][lane] = bounds.high[a];
    }
  }

  int32_t BuildNode(const Range& range) {
    if (range.Count() <= 4) return BuildLeaf(range);
    std::vector<Range> children = {range};
    while (children.size() < 4) {  // split the child with the largest surface area next
      int largest = -1;
      for (int i = 0; i < static_cast<int>(children.size()); ++i)
        if (children[i].Count() > 4 && (largest < 0 || children[i].bounds.Area() > children[largest].bounds.Area()))
          largest = i;
      if (largest < 0) break;
      const Range child = children[largest];
      const int split = Split(items_, child);
      children[largest] = Range(items_, child.first, split);
      children.emplace_back(items_, split, child.last);
    }
    const int32_t node = AddNode();
    for (int i = 0; i < static_cast<int>(children.size()); ++i)
      SetChild(node, i, BuildNode(children[i]), children[i].bounds);
    return node;
  }

  int32_t BuildLeaf(const Range& range) {
    Leaf leaf{};
    for (int k = 0; k < 4; ++k) {
      leaf.index[k] = k < range.Count() ? items_[range.first + k].triangle : -1;
      if (leaf.index[k] < 0) continue;
      const Vec3* vertex = &vertices_[3 * static_cast<size_t>(leaf.index[k])];
      const auto set = [k](Float4* to, const Vec3& from) {
        to[0][k] = from.x;
        to[1][k] = from.y;
        to[2][k] = from.z;
      };
      set(leaf.vertex, vertex[0]);
      set(leaf.edge1, vertex[1] - vertex[0]);
      set(leaf.edge2, vertex[2] - vertex[0]);
    }
    bvh_.leaves_.push_back(leaf);
    return ~static_cast<int32_t>(bvh_.leaves_.size() - 1);
  }

  TriangleBvh& bvh_;
  const std::vector<Vec3>& vertices_;
  std::vector<Item> items_;
};

TriangleBvh::TriangleBvh(const std::vector<Vec3>& vertices) {
  Builder(*this, vertices).Build();
  ++bvhCount;
}

TriangleBvh::Triangle TriangleBvh::Leaf::Get(int k) const {
  const auto get = [k](const Float4* from) { return Vec3{from[0][k], from[1][k], from[2][k]}; };
  return {get(vertex), get(edge1), get(edge2), index[k]};
}

/// Möller-Trumbore ray-triangle intersection, four triangles at a time.
void TriangleBvh::IntersectLeaf(const Leaf& leaf, const Ray& ray, Hit& best) {
  const Float4 dx = Splat(ray.direction.x);
  const Float4 dy = Splat(ray.direction.y);
  const Float4 dz = Splat(ray.direction.z);
  const Float4* a = leaf.edge1;
  const Float4* b = leaf.edge2;
  const Float4 px = dy * b[2] - dz * b[1];
  const Float4 py = dz * b[0] - dx * b[2];
  const Float4 pz = dx * b[1] - dy * b[0];
  const Float4 determinant = a[0] * px + a[1] * py + a[2] * pz;  // 0 for parallel rays and unused lanes
  const Float4 inverse = 1.0f / determinant;
  const Float4 sx = ray.from.x - leaf.vertex[0];
  const Float4 sy = ray.from.y - leaf.vertex[1];
  const Float4 sz = ray.from.z - leaf.vertex[2];
  const Float4 u = (sx * px + sy * py + sz * pz) * inverse;
  const Float4 qx = sy * a[2] - sz * a[1];
  const Float4 qy = sz * a[0] - sx * a[2];
  const Float4 qz = sx * a[1] - sy * a[0];
  const Float4 v = (dx * qx + dy * qy + dz * qz) * inverse;
  const Float4 distance = (b[0] * qx + b[1] * qy + b[2] * qz) * inverse;
  constexpr float kTolerance = 1e-5f;  // barycentric tolerance against cracks between triangles
  const Int4 hit = (determinant != 0.0f) & (u >= -kTolerance) & (v >= -kTolerance) & (u + v <= 1 + kTolerance) &
                   (distance >= 0.0f) & (distance < best.distance);
  for (unsigned bits = MoveMask(hit); bits; bits &= bits - 1) {
    const int k = __builtin_ctz(bits);
    if (distance[k] >= best.distance) continue;
    best.distance = distance[k];
    best.triangle = leaf.index[k];
    const Triangle triangle = leaf.Get(k);
    const Vec3 normal = Cross(triangle.edge1, triangle.edge2);
    best.normal = normal * ((Dot(normal, ray.direction) > 0 ? -1 : 1) / normal.Length());
  }
}

TriangleBvh::Hit TriangleBvh::Cast(const Ray& ray) const {
  const auto invert = [](float d) { return 1 / (std::abs(d) > 1e-20f ? d : std::copysign(1e-20f, d)); };
  const float inverse[3] = {invert(ray.direction.x), invert(ray.direction.y), invert(ray.direction.z)};
  const float from[3] = {ray.from.x, ray.from.y, ray.from.z};
  int enter[3];  // per axis, the index of the slab plane where the ray enters a box
  int leave[3];  // per axis, the index of the one where it leaves
  for (int a = 0; a < 3; ++a) {
    enter[a] = inverse[a] < 0 ? a + 3 : a;
    leave[a] = inverse[a] < 0 ? a : a + 3;
  }

  struct StackEntry {
    int32_t nodeIndex;
    float distance;
  } stack[kStackSize];
  int top = 0;
  stack[top++] = {0, 0};
  Hit best{.distance = ray.length, .triangle = -1, .normal = {}};
  while (top) {
    const StackEntry entry = stack[--top];
    if (entry.distance > best.distance) continue;
    if (entry.nodeIndex < 0) {
      IntersectLeaf(leaves_[~entry.nodeIndex], ray, best);
      continue;
    }
    const Node& node = nodes_[entry.nodeIndex];
    const auto slabDistance = [&](int a, int bound) { return (node.bounds[bound] - from[a]) * inverse[a]; };
    const Float4 entryDistance =
        Max(Max(slabDistance(0, enter[0]), slabDistance(1, enter[1])), Max(slabDistance(2, enter[2]), Splat(0)));
    const Float4 exitDistance = Min(Min(slabDistance(0, leave[0]), slabDistance(1, leave[1])),
                                    Min(slabDistance(2, leave[2]), Splat(best.distance)));
    const int base = top;
    for (unsigned bits = MoveMask(entryDistance <= exitDistance); bits;
         bits &= bits - 1) {  // insertion sort, so that the nearest child is popped first
      const int k = __builtin_ctz(bits);
      int i = top++;
      for (; i > base && stack[i - 1].distance < entryDistance[k]; --i) stack[i] = stack[i - 1];
      stack[i] = {node.child[k], entryDistance[k]};
    }
  }
  return best;
}

/// From the root, a small box skips the inner nodes: its leaves are among those cached for its grid cell.
int TriangleBvh::PushChildren(int32_t nodeIndex, const Box& box, int32_t* stack, int top) const {
  thread_local LeafCache wheelCache(1.5f);  // for the rays of a wheel
  thread_local LeafCache carCache(7);       // for a whole car
  LeafCache& cache = wheelCache.Covers(box) ? wheelCache : carCache;
  if (nodeIndex != 0 || !cache.Covers(box)) return PushOverlapping(nodes_[nodeIndex], box, stack, top);
  const std::vector<LeafCache::Packet>& packets = cache.PacketsAround(nodes_, box);
  if (4 * packets.size() > kStackSize) return PushOverlapping(nodes_[0], box, stack, top);
  for (const LeafCache::Packet& packet : packets) top = PushOverlapping(packet, box, stack, top);
  return top;
}

void TriangleBvh::CastBundle(const Ray* rays, int count, Hit* hits) const {
  Box box;
  for (int i = 0; i < count; ++i)
    if (rays[i].length > 0) box.Include(rays[i].Bounds());
  int32_t stack[kStackSize];
  int top = 0;
  stack[top++] = 0;
  while (top) {
    const int32_t nodeIndex = stack[--top];
    if (nodeIndex >= 0) {
      top = PushChildren(nodeIndex, box, stack, top);
      continue;
    }
    for (int i = 0; i < count; ++i)
      if (rays[i].length > 0) IntersectLeaf(leaves_[~nodeIndex], rays[i], hits[i]);
  }
}

}  // namespace engine
