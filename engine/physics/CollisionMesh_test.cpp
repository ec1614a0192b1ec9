/*
 * Checks that a part name selects a node with its descendants, with the node transforms applied,
 * and that input which is not a GLB file yields null.
 */
#include "engine/physics/CollisionMesh.hpp"

#include <gmock/gmock.h>

#include "engine/assets/testing/TestGlb.hpp"

namespace engine {
namespace {

TEST(CollisionMesh, SelectsSubtreesByNameInModelSpace) {
  const std::string glb = MakeTriangleGlb(R"("scenes": [{"nodes": [0, 2]}],
    "nodes": [{"name": "Track", "children": [1], "translation": [10, 0, 0]},
              {"name": "Wall", "mesh": 0, "scale": [2, 2, 2]},
              {"name": "Road", "mesh": 0}])");
  Report report;
  Resources resources("");
  const Asset<CollisionMesh> mesh = CollisionMesh::Read(glb, report, resources);
  ASSERT_TRUE(mesh) << testing::PrintToString(report.lines);
  // Import negates x. Road shows the untransformed triangle; Wall doubles its x of -1 to -2, and
  // its parent's translation of 10 moves that by -10 to -12.
  EXPECT_THAT(mesh->Vertices("Wall"), testing::ElementsAre(Vec3{-12, 0, 0}, Vec3{-10, 0, 2}, Vec3{-10, 2, 0}));
  EXPECT_THAT(mesh->Vertices("Road"), testing::ElementsAre(Vec3{-1, 0, 0}, Vec3{0, 0, 1}, Vec3{0, 1, 0}));
  EXPECT_EQ(mesh->Vertices("Track"), mesh->Vertices("Wall"));
  EXPECT_EQ(mesh->Vertices("").size(), 6u);
  EXPECT_FALSE(mesh->Has("Pit"));
  EXPECT_FALSE(CollisionMesh::Read("PNG", report, resources));
}

}  // namespace
}  // namespace engine
