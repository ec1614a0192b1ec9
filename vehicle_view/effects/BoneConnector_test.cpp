/*
 * Places two joints a given distance apart, runs UpdateBone once and compares the part's scale,
 * height and facing with a table. Each row gets a fresh World, so no pose carries over.
 */
#include <gmock/gmock.h>

#include "vehicle_view/effects/QVC_BoneConnector.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

TEST(BoneConnector, StretchesAndBulgesBetweenItsJoints) {
  // Halving the distance halves the length and widens the sides to 1.25, while stretching leaves
  // the sides at 1. The anchored part stays unscaled at the upper joint, not midway. A rest
  // distance of zero must leave the scale at 1.
  const struct {
    float restDistance;
    float distance;
    bool isAnchored;
    Vec3 scale;
    float height;
  } kCases[] = {{1, 1, false, {1, 1, 1}, 0.5f},
                {1, 0.5f, false, {1.25f, 0.5f, 1.25f}, 0.25f},
                {1, 1.5f, false, {1, 1.5f, 1}, 0.75f},
                {1, 0.5f, true, {1, 1, 1}, 0.5f},
                {0, 0.5f, false, {1, 1, 1}, 0.25f}};
  for (const auto& expected : kCases) {
    World world(Content::Get().types);
    Object& part = world.Create("Spring");
    auto& connector = part.Add<QVC_BoneConnector>();
    connector.joint1 = world.Create("Top");
    connector.joint2 = world.Create("Bottom");
    connector.joint1->SetPosition({0, expected.distance, 0});
    connector.isEnable = connector.deformation = true;
    connector.fixed1 = expected.isAnchored;
    connector.originaRelativeDistance = expected.restDistance;
    connector.UpdateBone();
    EXPECT_EQ(part.LocalScale(), expected.scale);
    EXPECT_FLOAT_EQ(part.Position().y, expected.height);
    EXPECT_EQ(part.Forward(), Vec3::kUp);
  }
}

}  // namespace
}  // namespace vehicle_view
