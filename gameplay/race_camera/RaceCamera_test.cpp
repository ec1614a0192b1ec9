#include <gmock/gmock.h>

#include "engine/input/Input.hpp"
#include "engine/physics/MeshCollider.hpp"
#include "engine/physics/Physics.hpp"
#include "framework/GameWorld.hpp"
#include "gameplay/Types.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"
#include "vehicle_sim/VehicleTypes.hpp"

namespace gameplay {
namespace {

using engine::Quat;
using engine::Vec3;

struct Types : engine::ComponentTypes {
  Types() {
    engine::Physics::AddTypes(*this);
    vehicle_sim::AddVehicleTypes(*this);
    gameplay::AddTypes(*this);
    Add<engine::Camera>();
  }
};

/// A body that moves as told, and the camera behind it.
class RaceCamera : public testing::Test {
 protected:
  RaceCamera() {
    framework::SetGameWorld(&world);
    vehicle_sim::KitAssets::Teach(resources);
    world.Provide(resources);
    world.AddSystem<engine::Input>(world);
    world.AddSystem<engine::Physics>(world, nullptr);
    body.gravity = false;
    body.GetObject().Add<engine::BoxCollider>();
    engine::Object& root = world.Create("Camera");
    world.Create("Pivot", &root);
    world.Create("Eye", &root).Add<engine::Camera>();
    camera = &root.Add<QVS_Camera>();
    camera->Follow(body.GetObject(), nullptr);
  }
  ~RaceCamera() override { framework::SetGameWorld(nullptr); }

  void Run(float seconds, int rate) {
    for (int i = 0; i < std::lround(seconds * static_cast<float>(rate)); ++i)
      world.Frame(1.0f / static_cast<float>(rate));
  }
  float Nearness(const Vec3& place) { return Distance(camera->GetObject().Position(), place); }
  /// Degrees that the view looks to the right of the body's own way.
  float ViewYaw() {
    const Vec3 seen = body.GetObject().Rotation().Inverse() * camera->GetObject().Forward();
    return std::atan2(seen.x, seen.z) * 180 / std::numbers::pi_v<float>;
  }

  Types types;
  engine::Resources resources{"vehicle_sim"};
  engine::World world{types};
  engine::Body& body = world.Create("Car").Add<engine::Body>();
  QVS_Camera* camera;
};

// A body that isn't a car is seen from 5 m behind and 1 m above its middle, which lies at (0, 0.3, 0.3); 11 degrees
// downwards, and one more at 400 m/s.
TEST_F(RaceCamera, StandsBehind) {
  Run(1, 60);
  EXPECT_LT(Nearness({0, 1.3f, -4.7f}), 0.001f);
  EXPECT_EQ(camera->GetObject().Rotation(), Quat::Euler(11, 0, 0));

  body.GetObject().SetPositionAndRotation({7, 2, 100}, Quat::Euler(0, 90, 0));
  Run(3, 60);
  EXPECT_LT(Nearness({7 - 4.7f, 3.3f, 100}), 0.001f);
  EXPECT_EQ(camera->GetObject().Rotation(), Quat::Euler(11, 90, 0));
}

TEST_F(RaceCamera, IsTheSameAtAllFrameRates) {
  for (const int rate : {30, 60, 120}) {
    SCOPED_TRACE(rate);
    body.GetObject().SetPositionAndRotation({}, {});
    body.velocity = body.angularVelocity = {};
    Run(4, rate);
    // Straight on at 30 m/s: nothing lags but the place between two steps.
    body.velocity = {0, 0, 30};
    Run(2, rate);
    const Vec3 from = camera->GetObject().Position() - body.GetObject().Position();
    EXPECT_NEAR(from.z, -4.7f, 0.02f);
    EXPECT_NEAR(from.y, 1.3f, 0.02f);
    EXPECT_NEAR(camera->ActiveCamera()->fieldOfView, 50 + 20 * 108.0f / 150 + 5, 0.2f);
    // In a bend of 40 degrees a second the view follows a quarter of a second behind.
    body.velocity = {};
    body.angularVelocity = {0, 40 * std::numbers::pi_v<float> / 180, 0};
    body.angularDrag = 0;
    Run(4, rate);
    EXPECT_NEAR(ViewYaw(), -10, 1.5f);
  }
}

TEST_F(RaceCamera, LooksBackOnTheWayBack) {
  Run(2, 60);
  body.velocity = {0, 0, -5};
  Run(1, 60);
  EXPECT_NEAR(ViewYaw(), 0, 1);
  Run(4, 60);
  EXPECT_NEAR(std::abs(ViewYaw()), 180, 1);
  body.velocity = {0, 0, 5};
  Run(4, 60);
  EXPECT_NEAR(ViewYaw(), 0, 1);
}

}  // namespace
}  // namespace gameplay
