#include "vehicle_view/authoring/CarMeshes.hpp"

#include <gmock/gmock.h>

#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

using namespace engine;  // NOLINT: a test's own file

TEST(CarMeshes, BoundsIgnoreTheCarsRotation) {
  Content& content = Content::Get();
  vehicle_sim::ProvingGround ground(
      content.resources, [&](World& world) -> vehicle_sim::QVC_Main& { return content.Make(world, "Lowen_Finch"); },
      content.types);
  vehicle_sim::QVC_Main& car = ground.Car();
  Object& root = car.GetObject();
  root.SetRotation(Quat::Euler(0, 90, 0));
  const Vec3 size = CarMeshes::GetTotalBounds(root).Size();
  EXPECT_NEAR(size.z, 2 * car.vehicleExtents.z, 0.4f);
  EXPECT_NEAR(MeshBounds(root, car.wheelMeshes).Size().x, size.z, 0.01f);

  for (int again = 0; again < 2; ++again) CarMeshes::ResetTriggerCollider(car);
  const auto boxes = root.FindAll<BoxCollider>(Search::Children);
  ASSERT_EQ(boxes.size(), 3u);
  EXPECT_EQ(boxes[0]->size, size);
  EXPECT_LT(boxes[1]->size.x, size.x);
  EXPECT_LT(boxes[2]->size.z, size.z);

  Object& wheel = *car.wheelMeshes[0];
  EXPECT_EQ(CarMeshes::GetTireMesh(wheel), &wheel);
  const auto ends = CarMeshes::combineMesh(wheel);
  ASSERT_EQ(ends.size(), 1u);
  EXPECT_EQ(ends[0].mesh->indices.size(), 12u);
  wheel.SetActive(true);
  wheel.name = "wheel_lod2";
  EXPECT_EQ(CarMeshes::GetTireMesh(wheel), nullptr);
}

}  // namespace
}  // namespace vehicle_view
