#include "engine/physics/TriangleBvh.hpp"

#include <gmock/gmock.h>

#include "engine/core/Random.hpp"

namespace engine {
namespace {

TEST(TriangleBvh, SmallBoxesFindWhatTheWholeTreeFindsInTheSameOrder) {
  Random random(1);
  const auto point = [&](float range) {
    return Vec3{random.Range(-range, range), random.Range(-2.0f, 2.0f), random.Range(-range, range)};
  };
  for (const float range : {40.0f, 8.0f}) {  // the second is too dense for the cache, and may reuse the first's memory
    std::vector<Vec3> vertices;
    for (int i = 0; i < 2000; ++i) {
      const Vec3 centre = point(range);
      vertices.insert(vertices.end(), {centre + point(1), centre + point(1), centre + point(1)});
    }
    const TriangleBvh bvh(vertices);
    for (int i = 0; i < 200; ++i) {
      Box box;
      box.Include(point(range));
      box.Include(box.low + point(6));
      const auto overlapping = [&](const Box& searched) {
        std::vector<int> found;
        bvh.VisitBox(searched, [&](const TriangleBvh::Triangle& triangle) {
          Box own;
          for (int k = 0; k < 3; ++k) own.Include(vertices[3 * triangle.index + k]);
          if (own.Overlaps(box)) found.push_back(triangle.index);
        });
        return found;
      };
      ASSERT_EQ(overlapping(box), overlapping(bvh.Bounds()));
    }
  }
}

}  // namespace
}  // namespace engine
