#include "vehicle_view/race/Signs.hpp"

#include <gmock/gmock.h>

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

}  // namespace
}  // namespace vehicle_view
