#include <gmock/gmock.h>

#include "engine/physics/Physics.hpp"
#include "engine/render/MeshView.hpp"
#include "framework/GameWorld.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/controls/PlayerDevices.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_sim/testing/PlainCar.hpp"
#include "vehicle_view/Types.hpp"

namespace gameplay {
namespace {

using engine::Key;
using engine::Object;
using engine::Quat;
using engine::Vec3;

struct Types : engine::ComponentTypes {
  Types() {
    engine::Physics::AddTypes(*this);
    vehicle_sim::AddVehicleTypes(*this);
    vehicle_view::AddViewTypes(*this);
    gameplay::FeatureList::All().AddComponentsTo(*this);
    Add<engine::Camera>();
    Add<engine::MeshView>();
  }
};

/// A camera that still waits for its target.
class RaceCamera : public testing::Test {
 protected:
  RaceCamera() {
    framework::SetGameWorld(&world);
    vehicle_sim::RegisterVehicleLoaders(resources);
    engine::Physics::RegisterLoaders(resources);
    world.Provide(resources);
    world.Provide(static_cast<vehicle_sim::VehicleDevices&>(devices));
    world.AddSystem<engine::Input>(world);
    world.AddSystem<engine::Physics>(world, nullptr);
    Object& root = world.Create("Camera");
    world.Create("Eye", &world.Create("Pivot", &root)).Add<engine::Camera>();
    camera = &root.Add<QVS_Camera>();
  }
  ~RaceCamera() override { framework::SetGameWorld(nullptr); }

  void Run(float seconds, int rate = 50) {
    for (int i = 0; i < std::lround(seconds * static_cast<float>(rate)); ++i)
      world.Frame(1.0f / static_cast<float>(rate));
  }
  void Hold(Key key, float value = 1) { world.Get<engine::Input>().FeedKey(key, value); }
  void Tap(Key key) {
    Hold(key);
    Hold(key, 0);
    Run(0.1f);
  }
  /// Where the camera is, in the target's own axes.
  Vec3 Place() const { return camera->goVehicleTarget->ToLocal(camera->GetObject().Position()); }
  /// Degrees that the view looks to the right of the target's own way.
  float ViewYaw() const {
    const Vec3 seen = camera->goVehicleTarget->Rotation().Inverse() * camera->GetObject().Forward();
    return std::atan2(seen.x, seen.z) * 180 / std::numbers::pi_v<float>;
  }

  Types types;
  engine::Resources resources{"vehicle_sim"};
  engine::Templates templates{types, resources};
  engine::World world{types};
  PlayerDevices devices{world};
  QVS_Camera* camera;
};

// ---- behind a body that moves as told ----

class BehindABody : public RaceCamera {
 protected:
  BehindABody() {
    body.gravity = false;
    body.angularDrag = 0;
    body.GetObject().Add<engine::BoxCollider>();
    camera->Follow(body.GetObject(), nullptr);
  }
  engine::Body& body = world.Create("Body").Add<engine::Body>();
};

// It is seen from 5 m behind and 1 m above its middle, which lies at (0, 0.3, 0.3), and 11 degrees downwards.
TEST_F(BehindABody, Stands) {
  Run(1);
  EXPECT_LT(Distance(Place(), {0, 1.3f, -4.7f}), 0.001f);
  EXPECT_EQ(camera->GetObject().Rotation(), Quat::Euler(11, 0, 0));

  body.GetObject().SetPositionAndRotation({7, 2, 100}, Quat::Euler(0, 90, 0));
  Run(3);
  EXPECT_LT(Distance(camera->GetObject().Position(), {7 - 4.7f, 3.3f, 100}), 0.001f);
  EXPECT_EQ(camera->GetObject().Rotation(), Quat::Euler(11, 90, 0));
}

TEST_F(BehindABody, IsTheSameAtAllFrameRates) {
  for (const int rate : {30, 60, 120}) {
    SCOPED_TRACE(rate);
    body.GetObject().SetPositionAndRotation({}, {});
    body.velocity = body.angularVelocity = {};
    Run(4, rate);

    // Straight on at 30 m/s nothing lags, and it looks down by 30 / 400 of a degree more.
    body.velocity = {0, 0, 30};
    Run(2, rate);
    EXPECT_LT(Distance(Place(), {0, 1.3f, -4.7f}), 0.02f);
    EXPECT_NEAR(camera->GetObject().Rotation().EulerAngles().x, 11.075f, 0.01f);
    EXPECT_NEAR(camera->activeCamera->fieldOfView, 50 + 20 * 108.0f / 150 + 5, 0.2f);

    // Sliding to the right at 25 m/s, it leans by 0.1 × 25 / 50 degrees, and the eye moves a tenth of that in m.
    body.velocity = {25, 0, 1};
    Run(3, rate);
    EXPECT_NEAR(camera->GetObject().Rotation().EulerAngles().z, 0.05f, 0.002f);
    EXPECT_NEAR(camera->activeCamera->GetObject().LocalPosition().x, -0.005f, 0.0002f);

    // It makes up (1 - 0.92) × 50 of its lag a second: in a bend of 40 degrees a second that leaves 10 degrees, less
    // what the body turns in a frame.
    body.velocity = {};
    body.angularVelocity = {0, 40 * std::numbers::pi_v<float> / 180, 0};
    Run(4, rate);
    EXPECT_NEAR(ViewYaw(), -10, 1.5f);
  }
}

TEST_F(BehindABody, LooksBackOnTheWayBack) {
  Run(2);
  body.velocity = {0, 0, -5};
  Run(1.4f);
  EXPECT_NEAR(ViewYaw(), 0, 0.1f);
  Run(4);
  EXPECT_NEAR(std::abs(ViewYaw()), 180, 1);
  body.velocity = {0, 0, 5};
  Run(0.9f);
  EXPECT_NEAR(std::abs(ViewYaw()), 180, 1);
  Run(4);
  EXPECT_NEAR(ViewYaw(), 0, 1);
}

TEST_F(BehindABody, KeepsADraggedViewUntilItDrives) {
  Run(1);
  camera->OnDrag({1500, 0});
  Run(3);
  EXPECT_NEAR(ViewYaw(), 30, 0.1f);
  body.velocity = {0, 0, 10};
  Run(3);
  EXPECT_NEAR(ViewYaw(), 0, 0.1f);
}

// ---- behind a car that stands on the ground ----

class BehindACar : public RaceCamera {
 protected:
  BehindACar() {
    Box({0, -1, 0}, {200, 2, 200});
    canvas.qvc_controller = vehicle_sim::QVC_Controller::Keyboard;
    control.tvCameraActive = false;
  }
  Object& Box(const Vec3& place, const Vec3& size) {
    Object& box = world.Create("Box");
    box.SetPosition(place);
    box.Add<engine::BoxCollider>().size = size;
    return box;
  }
  template <class Mount>
  Mount& AddMount(const char* name, const Vec3& place) {
    Object& object = world.Create(name, &car.GetObject());
    object.SetLocalPosition(place);
    Mount& mount = object.Add<Mount>();
    mount.addConfigurableJoint = false;
    return mount;
  }
  std::string Name() const { return camera->GetCurrentCameraName(camera->currentCameraType); }

  vehicle_sim::QVC_CanvasSceneManager& canvas = world.Create("Canvas").Add<vehicle_sim::QVC_CanvasSceneManager>();
  vehicle_sim::QVAI_SceneManager& control = world.Create("Control").Add<vehicle_sim::QVAI_SceneManager>();
  vehicle_sim::QVC_Main& car = vehicle_sim::MakePlainCar(world);
  vehicle_sim::QVS_Resources& offer = *car.kit->cameras;
};

TEST_F(BehindACar, StandsBeforeTheWallThatIsNearestToTheCar) {
  Run(3);
  const Vec3 free{0, 0.3f + 1.4f, 0.3f - 5.7f - car.vehicleExtents.z / 2};
  EXPECT_LT(Distance(Place(), free), 0.01f);

  Box({0, 0, -5.5f}, {10, 10, 0.2f});
  Object& nearest = Box({0, 0, -4.1f}, {10, 10, 0.2f});
  Box({0, 0, -3}, {10, 10, 0.2f}).Get<engine::BoxCollider>()->trigger = true;
  Run(0.1f);
  EXPECT_NEAR(camera->GetObject().Position().z, -4 + 0.25f, 0.03f);

  world.Destroy(nearest);
  Run(0.1f);
  EXPECT_GT(camera->GetObject().Position().z, -4.2f) << "back it goes slowly";
  Run(3);
  EXPECT_NEAR(camera->GetObject().Position().z, -5.4f + 0.25f, 0.03f);
}

TEST_F(BehindACar, HoldsStillWhileTheCarTumbles) {
  Run(3);
  car.vehicleRigidbody->velocity = {0, 8, 0};
  Run(0.3f);
  const Vec3 before = camera->GetObject().Forward();
  car.vehicleRigidbody->angularVelocity = {0, 2, 0};
  Run(1);
  EXPECT_LT(Distance(camera->GetObject().Forward(), before), 0.01f);
  EXPECT_LT(ViewYaw(), -60);
  Run(6);
  EXPECT_NEAR(ViewYaw(), 0, 1);
}

TEST_F(BehindACar, LooksAheadAfterAReset) {
  car.currentGear = -1;
  Run(4);
  EXPECT_NEAR(std::abs(ViewYaw()), 180, 1);
  car.ResetVehicleFromUser();
  Run(2);
  EXPECT_NEAR(ViewYaw(), 0, 1);

  car.ResetVehicleFromUser();
  car.GetObject().SetRotation(Quat::AxisAngle(Vec3::kUp, 90));  // as if it had stood across the road
  Run(0.1f);
  EXPECT_NEAR(ViewYaw(), 0, 1);
}

TEST_F(BehindACar, LooksAround) {
  const std::pair<std::vector<Key>, float> cases[] = {
      {{Key::M}, 90}, {{Key::N}, -90}, {{Key::B, Key::N}, 90}, {{Key::U}, 45}, {{Key::U}, 90}};
  Run(1);
  for (const auto& [keys, yaw] : cases) {
    for (const Key key : keys) Hold(key);
    Run(3);
    EXPECT_NEAR(ViewYaw(), yaw, 0.5f);
    for (const Key key : keys) Hold(key, 0);
    Run(0.1f);
  }
}

TEST_F(BehindACar, StepsThroughAllViewsThatCanBeShown) {
  camera->qvc_externalFloatingCameras.resize(1);
  AddMount<QVS_FirstPersonCamera>("Broken", {}).active = false;
  AddMount<QVS_FirstPersonCamera>("Seat", {-0.4f, 1, 0}).insideCamera = true;
  AddMount<QVS_ExternalFixedCamera>("Roof", {0, 2, 0});
  Run(1);
  std::vector<std::string> names;
  for (int i = 0; i < 8; ++i) {
    names.push_back(Name());
    const bool fromSeat = names.back().ends_with("(Seat)");
    EXPECT_EQ(car.isInteriorVehicleSound, fromSeat);
    EXPECT_EQ(car.mirrorCameraStatus, fromSeat);
    EXPECT_EQ(Distance(Place(), {-0.4f, 1, 0}) < 0.001f, fromSeat) << names.back();
    Tap(Key::C);
  }
  EXPECT_THAT(names, testing::ElementsAre("Third person camera 1", "Third person camera 2", "External fixed ",
                                          "External fixed oriented", "First person camera 2 (Seat)",
                                          "External fixed camera 1 (Roof)", "External floating camera 1",
                                          "Third person camera 1"));
  Tap(Key::V);
  Tap(Key::V);
  EXPECT_EQ(Name(), "External floating camera 1");
  EXPECT_EQ(offer.currentCameraType, Camera_Type::EXTERNAL_FLOATING) << "kept for the next camera";
  Tap(Key::Keypad3);
  EXPECT_EQ(Name(), "First person camera 2 (Seat)");
}

TEST_F(BehindACar, LooksAroundInTheCockpitWithoutADriverFigure) {
  AddMount<QVS_FirstPersonCamera>("Seat", {-0.4f, 1, 0}).activeShakeCamera = false;
  AddMount<QVS_ExternalFixedCamera>("Roof", {0, 2, 0});
  const auto lensForward = [&] { return camera->activeCamera->GetObject().Forward(); };
  Run(1);
  Tap(Key::Keypad2);
  Hold(Key::N);
  Hold(Key::M);
  Run(1);
  EXPECT_LT(lensForward().x, -0.99f);

  camera->SelectCameraType(Camera_Type::EXTERNAL_FIXED, 0);
  Run(0.1f);
  EXPECT_GT(lensForward().z, 0.99f) << "the next view does not inherit the look";
}

TEST_F(BehindACar, ShakesInTheCockpitThirtyTimesASecondAtAnyFrameRate) {
  AddMount<QVS_FirstPersonCamera>("Seat", {-0.4f, 1, 0});
  car.qvcVS.useInternalBouncinessForces = true;
  Run(1);
  Tap(Key::Keypad2);
  const Object& pivot = *camera->GetObject().Find("Pivot");
  for (const int rate : {30, 60, 75}) {
    car.vehicleRigidbody->velocity = {0, 0, 30};
    int shakes = 0;
    for (int i = 0; i < rate; ++i) {
      const Vec3 before = pivot.LocalPosition();
      world.Frame(1.0f / static_cast<float>(rate));
      shakes += pivot.LocalPosition() != before;
    }
    EXPECT_NEAR(shakes, 30, 1) << rate;
  }
}

TEST_F(BehindACar, OrbitsTheCar) {
  camera->qvc_externalFloatingCameras.resize(1);
  Run(1);
  Tap(Key::Keypad9);
  Run(20 - 0.1f);
  EXPECT_LT(Distance(Place(), {-17.7f, 18, 0.3f}), 0.2f) << "a quarter of a turn";
  EXPECT_NEAR(ViewYaw(), 90, 0.5f);
}

TEST_F(BehindACar, LeavesViewsThatAreNotOffered) {
  offer.useFirstPersonCameras = offer.useExternalFloatingCameras = offer.useTVCameras = false;
  offer.useDetachedFixedCamera = offer.useDetachedFixedOrientedCamera = false;
  Run(1);
  for (const Key key : {Key::Keypad2, Key::Keypad7, Key::Keypad8, Key::Keypad9}) {
    Tap(key);
    EXPECT_THAT(Name(), testing::StartsWith("Third person camera"));
    EXPECT_EQ(camera->GetObject().Parent(), nullptr);
  }

  offer.useThirdPersonCameras = false;
  control.autoChangeVehicleCamera = control.useAutoDetachedFixedCamera = true;
  Run(0.1f);
  EXPECT_EQ(Name(), "External fixed ") << "race control has a choice of its own";
}

TEST_F(BehindACar, StepsThroughThePostsBesideTheTrack) {
  control.qvsCamera = camera->GetObject();
  Object& track = world.Create("Track");
  auto& paths = track.Add<vehicle_sim::QVAI_WaypointManager>();
  paths.qvaiWaypointInstances.emplace_back().trTVCameraContainer = track;
  for (const float x : {10.0f, 20.0f, 30.0f}) {
    Object& post = world.Create("Post", &track);
    post.SetPosition({x, 5, 0});
    auto& group = post.Add<vehicle_sim::QVAI_TVCameraContainer>();
    group.qvcTVCamera.lookAtPlayer = x == 10;
    if (x < 30) group.tvCameras = {post};
  }
  auto& driver = car.GetObject().Add<vehicle_sim::QVAI_Main>();
  driver.SetEnabled(false);
  driver.qvaiWaypointManager = paths;
  Run(1);

  Tap(Key::Keypad8);
  EXPECT_EQ(Name(), "TV camera 1 Look at player");
  Tap(Key::C);
  EXPECT_EQ(Name(), "TV camera 2 Look at first");
  EXPECT_EQ(camera->GetObject().Position(), (Vec3{20, 7, 0}));
  Tap(Key::C);
  EXPECT_EQ(Name(), "Third person camera 1") << "a group without posts";
  EXPECT_LT(Place().Length(), 8);

  Tap(Key::Keypad8);
  Tap(Key::Keypad1);
  EXPECT_EQ(Name(), "Third person camera 1") << "any choice of a car's view leads back";
}

TEST_F(BehindACar, CutsToTheNextPostWhenTheCarHasPassedOrIsHidden) {
  control.qvsCamera = camera->GetObject();
  Object& track = world.Create("Track");
  auto& paths = track.Add<vehicle_sim::QVAI_WaypointManager>();
  paths.qvaiWaypointInstances.emplace_back().trTVCameraContainer = track;
  auto& group = track.Add<vehicle_sim::QVAI_TVCameraContainer>();
  for (const float z : {0.0f, 40.0f, 80.0f, 400.0f}) {
    Object& post = world.Create("Post", &track);
    post.SetPosition({10, 5, z});
    group.tvCameras.emplace_back(post);
  }
  auto& driver = car.GetObject().Add<vehicle_sim::QVAI_Main>();
  driver.SetEnabled(false);
  driver.qvaiWaypointManager = paths;
  Run(1);
  Tap(Key::Keypad8);
  const auto postWithCarAt = [&](float z) {
    car.GetObject().SetPosition({0, 0, z});
    Run(3);
    return camera->GetObject().Position().z;
  };
  EXPECT_EQ(postWithCarAt(20), 0) << "the next post must be clearly nearer";
  EXPECT_EQ(postWithCarAt(25), 40);
  Box({8, 5, 37}, {4, 10, 1});
  EXPECT_EQ(postWithCarAt(25), 80);
  const Vec3 toCar = (car.GetObject().Position() - camera->GetObject().Position()).Normalized();
  EXPECT_GT(Dot(camera->GetObject().Forward(), toCar), 0.999f);
}

}  // namespace
}  // namespace gameplay
