#include "vehicle_view/race/NightLights.hpp"

#include <gmock/gmock.h>

#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

using engine::DrawList;

TEST(NightLights, TheLightStaysOnTheRoad) {
  vehicle_sim::ProvingGround ground(
      Content::Get().resources,
      [](engine::World& world) -> QVC_Main& { return Content::Get().Make(world, "Lowen_Finch"); },
      Content::Get().types);
  engine::Object& car = ground.Car().GetObject();
  auto& lights = ground.GetWorld().Create("Night").Add<NightLights>();
  lights.Add(car);
  const auto expectOnRoad = [&](const auto& heightAt) {
    DrawList list({}, car, ~0u, false);
    list.isWarmUp = true;  // nothing is culled
    lights.Draw(list);
    EXPECT_FALSE(list.quadVertices.empty());
    for (const engine::QuadVertex& vertex : list.quadVertices) {
      const float aboveRoad = vertex.position.y - heightAt(vertex.position);
      EXPECT_GT(aboveRoad, 0);
      EXPECT_LT(aboveRoad, 0.08f) << "it would show on the tyres of the cars ahead";
    }
  };
  const auto flat = [](const engine::Vec3&) { return 0.0f; };
  ground.Cruise(80);
  expectOnRoad(flat);
  ground.pedals = -1;
  ground.Drive(0.6f);
  EXPECT_LT(car.Forward().y, -0.02f) << "the nose dives";
  expectOnRoad(flat);

  constexpr float kSlope = 4;  // degrees
  engine::Object& hill = ground.GetWorld().Create("Hill");
  hill.layer = ground.Car().kit->layers->layerRoad;
  hill.SetPositionAndRotation(car.ToWorld({0, 0, 12}) * engine::Vec3{1, 0, 1}, engine::Quat::Euler(-kSlope, 0, 0));
  auto& slab = hill.Add<engine::BoxCollider>();
  slab.size = {20, 2, 40};
  slab.centre = {0, -1, 20};
  expectOnRoad([&](const engine::Vec3& point) {
    return std::max(0.0f, point.z - hill.Position().z) * std::tan(kSlope * engine::kDegrees);
  });
}

}  // namespace
}  // namespace vehicle_view
