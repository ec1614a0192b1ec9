#include "vehicle_view/race/Signs.hpp"

#include <gmock/gmock.h>

#include "vehicle_view/race/HelpArrows.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

TEST(QVAI_InfoStrip, StaysSmallInTheZoomedViewOfADistantCamera) {
  const auto display = engine::Display::Headless(16, 16);
  engine::World world(Content::Get().types);
  world.Provide(Content::Get().resources);
  world.AddSystem<engine::Renderer>(*display);
  auto& camera = world.Create("Camera").Add<engine::Camera>();
  auto& tag = world.Create("Tag").Add<QVAI_InfoStrip>();
  tag.container = world.Create("Container", &tag.GetObject());
  const auto shareOfPicture = [&](float distance, float fieldOfView) {
    camera.fieldOfView = fieldOfView;
    tag.GetObject().SetPosition({0, 0, distance});
    world.Frame(0.02f);
    return tag.container->LocalScale().x / (distance * std::tan(fieldOfView / 2 * engine::kDegrees));
  };
  const float inChaseView = shareOfPicture(8, 67);
  EXPECT_NEAR(shareOfPicture(30, 12), inChaseView, 0.01f * inChaseView);
  EXPECT_LT(shareOfPicture(60, 67), 0.3f * inChaseView);
}

TEST(HelpArrows, OnlyVisibleOnesAreDrawn) {
  engine::World world(Content::Get().types);
  world.Provide(Content::Get().resources);
  auto& paths = world.Create("Paths").Add<vehicle_sim::QVAI_WaypointManager>();
  auto& points = paths.qvaiWaypointInstances.emplace_back().qvaiWaypointNavigator.emplace_back().valuesList;
  points.resize(3);
  points[1].isArrowVisible = true;
  auto& arrows = world.Create("Arrows").Add<HelpArrows>();
  world.Frame(0.02f);
  engine::DrawList list({}, arrows.GetObject(), ~0u, false);
  arrows.Draw(list);
  EXPECT_EQ(list.quadVertices.size(), 4u) << "one arrow";
}

}  // namespace
}  // namespace vehicle_view
