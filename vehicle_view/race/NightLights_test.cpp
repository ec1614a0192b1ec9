#include "vehicle_view/race/NightLights.hpp"

#include <gmock/gmock.h>

#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

using engine::DrawList;

TEST(NightLights, TheLightStaysOnTheRoadWhileTheNoseDives) {
  vehicle_sim::ProvingGround ground(
      Content::Get().resources,
      [](engine::World& world) -> QVC_Main& { return Content::Get().Make(world, "Lowen_Finch"); },
      Content::Get().types);
  engine::Object& car = ground.Car().GetObject();
  auto& lights = ground.GetWorld().Create("Night").Add<NightLights>();
  lights.Add(car);
  const auto lowest = [&] {
    DrawList list({}, car, ~0u, false);
    list.isWarmUp = true;  // nothing is culled
    lights.Draw(list);
    EXPECT_FALSE(list.quadVertices.empty());
    return std::ranges::min(list.quadVertices, {}, [](const auto& vertex) { return vertex.position.y; }).position.y;
  };
  ground.Cruise(80);
  EXPECT_GT(lowest(), 0);
  ground.pedals = -1;
  ground.Drive(0.6f);
  EXPECT_LT(car.Forward().y, -0.02f);
  EXPECT_GT(lowest(), 0);
}

}  // namespace
}  // namespace vehicle_view
