#include <gmock/gmock.h>

#include "engine/render/MeshView.hpp"
#include "engine/render/SceneSprite.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/driver/QVC_Driver.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

struct SeatedDriver {
  explicit SeatedDriver(const std::string& name)
      : ground(
            Content::Get().resources, [&](World& in) -> QVC_Main& { return Content::Get().Make(in, name); },
            Content::Get().types) {}

  /// With the controller off, the car stays as a test sets it.
  void Freeze() { car.SetEnabled(false); }
  void TurnWheel(float degrees) { car.trSteeringWheel->SetLocalRotation(Quat::Euler(22, 0, degrees)); }

  ProvingGround ground;
  QVC_Main& car = ground.Car();
  World& world = ground.GetWorld();
  QVC_Driver& driver = *car.qvc_driver->Get<QVC_Driver>();
  const QVC_DriverJoint& bones = *driver.qvc_DriverJoint;
  const QVC_IKPositions& points = *driver.qvc_IKPositions;
  const QVC_SteeringWheelHand& grips = *driver.qvc_SteeringWheelHand;
};

float Gap(const ObjectRef& a, const ObjectRef& b) {
  return Distance(a->Position(), b->Position());
}

size_t CountObjects(const Object& root) {
  size_t count = 1;
  for (const auto& child : root.Children()) count += CountObjects(*child);
  return count;
}

TEST(Driver, OnlyTheFollowedCarsHeadIsHiddenFromTheSeatView) {
  SeatedDriver s("Apex_One");
  EXPECT_EQ(s.bones.trHead->layer, s.car.kit->layers->layerHelmet);
  s.car.isPlayer = false;
  s.ground.Drive(0.02f);
  EXPECT_EQ(s.bones.trHead->layer, s.car.kit->layers->layerVehicle);
}

TEST(Cabin, FuelAndHeatNeedlesReachTheirRedZones) {
  SeatedDriver s("Lowen_Finch");
  s.car.qvcVS.currentFuelAmount = 5;
  s.car.qvcVS.engineTemperature = 135;
  s.ground.Drive(0.02f);
  const auto rightwards = [](const ObjectRef& needle) { return (needle->LocalRotation() * Vec3::kUp).x; };
  EXPECT_LT(rightwards(s.car.dashboard.trFuel_Needle), -0.7f);
  EXPECT_GT(rightwards(s.car.dashboard.trHeat_Needle), 0.7f);
}

TEST(Cabin, TyresRollAndTurnWithTheSteeringWheel) {
  SeatedDriver s("Lowen_Finch");
  const Quat straight = s.car.trSteeringWheel->LocalRotation();
  const auto tyre = [&] { return s.car.GetObject().Rotation().Inverse() * s.car.wheelMeshes.at(0)->Rotation(); };
  s.ground.Cruise(10);
  const Quat before = tyre();
  s.ground.Drive(0.02f);
  EXPECT_LT((tyre() * before.Inverse() * Vec3::kForward).y, -0.05f) << "forwards";
  s.ground.steer = 0.3f;
  s.ground.Drive(0.5f);
  EXPECT_LT((tyre() * Vec3::kRight).z, -0.1f) << "to the right";
  EXPECT_LT((straight.Inverse() * s.car.trSteeringWheel->LocalRotation() * Vec3::kRight).y, -0.1f) << "clockwise";
}

TEST(Cabin, TheMirrorShowsWhatItsCameraSeesBehindTheCar) {
  SeatedDriver s("Lowen_Finch");
  s.car.centerMirror->SetActive(true);
  s.ground.Drive(0.02f);
  const auto& camera = *s.car.centerMirror->Find<engine::Camera>(Search::Children);
  ASSERT_TRUE(camera.picture);
  EXPECT_EQ(s.car.centerMirror->Find("Glass")->Get<engine::SceneSprite>()->picture, camera.picture);
  EXPECT_LT(Dot(camera.GetObject().Forward(), s.car.GetObject().Forward()), -0.9f);
}

TEST(Driver, HoldsTheWheelAtEveryAngleInEveryCar) {
  for (const char* name : {"Apex_One", "Averro_RS", "Brennic_Coupe", "Calvessa_Vela", "Drennok_ZX", "Ellmark_Bruiser",
                           "Farrow_Bronzo", "Lirento_Tempesta", "Lowen_Finch", "Mercourt_12", "Mizuro_Arrow",
                           "Norvik_GX", "Pellaro_Nine", "Pellaro_Roadster", "Torvane_GT"}) {
    SeatedDriver s(name);
    s.Freeze();
    for (float angle = -180; angle <= 180; angle += 9) {
      const bool wasCrossed = s.driver.inverted;
      s.TurnWheel(angle);
      s.ground.Drive(0.02f);
      if (s.driver.inverted != wasCrossed) s.ground.Drive(0.36f);
      const bool isCrossed = std::abs(angle) >= 120;
      ASSERT_EQ(s.driver.inverted, isCrossed) << name << " at " << angle;
      EXPECT_LT(Gap(s.bones.trLeftHand, isCrossed ? s.grips.leftHandInv : s.grips.leftHand), 0.02f) << name << angle;
      EXPECT_LT(Gap(s.bones.trRightHand, isCrossed ? s.grips.rightHandInv : s.grips.rightHand), 0.02f) << name << angle;
    }
    EXPECT_LT(Gap(s.bones.trLeftFoot, s.points.leftFootTarget), 0.06f) << name;
  }
}

TEST(Driver, ACrouchingRidersElbowsMoveAlike) {
  SeatedDriver s("Lowen_Finch");
  s.Freeze();
  const auto elbowHeight = [&](const ObjectRef& elbow) { return s.car.GetObject().ToLocal(elbow->Position()).y; };
  const float left = elbowHeight(s.bones.trLeftElbow);
  const float right = elbowHeight(s.bones.trRightElbow);
  s.car.qvcVS.twoWheelsAvatarLowerAtHighSpeed_ElbowPosition = {0, 2, 0};
  s.driver.twoWheelsAvatarLowerAtHighSpeed_CurrentValue = 1;
  s.ground.Drive(0.02f);
  EXPECT_GT(elbowHeight(s.bones.trLeftElbow), left + 0.1f);
  EXPECT_GT(elbowHeight(s.bones.trRightElbow), right + 0.1f);
}

TEST(Driver, CrossesOverOneHandAtATimeWithoutAJump) {
  SeatedDriver s("Lowen_Finch");
  s.Freeze();
  s.TurnWheel(130);
  s.ground.Drive(0.02f);
  EXPECT_LT(Gap(s.bones.trLeftHand, s.grips.leftHand), 0.02f);
  s.ground.Drive(0.12f);
  EXPECT_LT(Gap(s.bones.trLeftHand, s.grips.leftHandInv), 0.02f);
  EXPECT_GT(Gap(s.bones.trRightHand, s.grips.rightHandInv), 0.1f);
  s.ground.Drive(0.4f);
  s.TurnWheel(110);
  s.ground.Drive(0.14f);
  EXPECT_LT(Gap(s.bones.trRightHand, s.grips.rightHand), 0.02f);
  EXPECT_GT(Gap(s.bones.trLeftHand, s.grips.leftHand), 0.1f);
}

TEST(Driver, ReachesForTheLeverAndReturns) {
  SeatedDriver s("Lowen_Finch");
  s.Freeze();
  s.car.nextGear = 1;
  EXPECT_GT(s.ground.DriveUntil([&] { return Gap(s.bones.trRightHand, s.points.handShift) < 0.015f; }, 0.5f), 0);
  EXPECT_LT(Gap(s.bones.trLeftHand, s.grips.leftHand), 0.02f);
  s.ground.Drive(1);
  EXPECT_FALSE(s.driver.changingGearHand);
  EXPECT_LT(Gap(s.bones.trRightHand, s.grips.rightHand), 0.02f);
}

TEST(Driver, BrakesBeforeAcceleratingAndPressesAlongTheCar) {
  SeatedDriver s("Lowen_Finch");
  s.car.GetObject().SetRotation(Quat::Euler(0, 90, 0));
  s.ground.Drive(1);
  s.Freeze();
  s.car.brakeInput = s.car.throttleInput = 1;
  s.ground.Drive(0.02f);
  const Vec3 pressed =
      s.points.brakePosition->Position() + s.car.GetObject().Rotation() * s.car.qvcVS.brakePedalTranslationWhenPressed;
  EXPECT_LT(Distance(s.bones.trRightFoot->Position(), pressed), 0.005f);
  EXPECT_LT(Distance(s.driver.qvc_InputPedals->brakePedalModel->Position(), pressed), 0.005f);
  EXPECT_LT(Gap(s.driver.qvc_InputPedals->throttlePedalModel, s.points.throttlePosition), 0.001f);
}

TEST(Driver, SwaysAndGlancesAlikeAtAnyFrameRate) {
  const auto measure = [](float framesPerSecond) {
    SeatedDriver s("Torvane_GT");
    s.ground.frameTime = 1 / framesPerSecond;
    s.ground.pedals = 1;
    s.ground.Drive(2);
    const float sway = s.car.qvc_driver->LocalPosition().z;
    s.ground.steer = 1;
    s.ground.Drive(0.3f);
    return Vec2{sway, s.points.lookAtPosition->Get<QVC_IKDriverTarget>()->translation.x};
  };
  const Vec2 slow = measure(30);
  const Vec2 fast = measure(120);
  EXPECT_LT(fast.x, -0.003f);
  EXPECT_NEAR(slow.x, fast.x, -fast.x / 4);
  EXPECT_GT(fast.y, 1);
  EXPECT_NEAR(slow.y, fast.y, fast.y / 5);
}

TEST(Ragdoll, LeavesNothingBehindAfterAHundredEjections) {
  SeatedDriver s("Pellaro_Roadster");
  const auto census = [&] {
    size_t objects = 0;
    for (const auto& root : s.world.Roots()) objects += CountObjects(*root);
    return std::array{objects, s.world.FindAll<Body>(true).size(), s.world.FindAll<Joint>(true).size()};
  };
  const auto before = census();
  s.driver.ResetPositions();
  std::vector<std::pair<const Object*, Pose>> seated;
  for (const MeshView* view : s.bones.avatar->FindAll<MeshView>(Search::Children))
    seated.emplace_back(&view->GetObject(), Pose{view->GetObject().LocalPosition(), view->GetObject().LocalRotation()});

  for (int i = 0; i < 100; ++i) {
    s.car.DetachDriver();
    ASSERT_EQ(s.bones.GetObject().FindAll<Body>(Search::Children).size(), 13u);
    ASSERT_EQ(s.bones.GetObject().FindAll<Joint>(Search::Children).size(), 12u);
    s.ground.Drive(0.06f);
    s.car.AttachDriver();
    for (const auto& [bone, pose] : seated) {
      ASSERT_EQ(bone->LocalPosition(), pose.position) << bone->name;
      ASSERT_EQ(bone->LocalRotation(), pose.rotation) << bone->name;
    }
    s.ground.Drive(0.02f);
  }
  EXPECT_EQ(census(), before);
  EXPECT_LT(s.car.vehicleRigidbody->velocity.Length(), 0.3f);  // the doll never pushed its car
}

TEST(Ragdoll, IsThrownByACrashStaysWholeAndGoesWithItsCar) {
  SeatedDriver s("Pellaro_Roadster");
  s.car.qvcVS.detachDriverOnCollision = true;
  auto& wall = s.world.Create("Wall").Add<BoxCollider>();
  wall.size = {20, 0.8f, 1};
  wall.GetObject().SetPosition(s.ground.Position() + Vec3{0, 0.4f, 6});
  s.car.vehicleRigidbody->velocity = {0, 0, 20};
  ASSERT_GT(s.ground.DriveUntil([&] { return !s.driver.attached; }, 1), 0);
  s.ground.Drive(3);
  EXPECT_NEAR(s.bones.trPelvis->Position().y, 0.3f, 0.7f);
  EXPECT_NEAR(Gap(s.bones.trLeftHips, s.bones.trLeftKnee), 0.43f, 0.03f);
  EXPECT_LT(Gap(s.bones.trHead, s.bones.trPelvis), 0.55f);

  const ObjectRef pelvis = s.bones.trPelvis;
  s.world.Destroy(s.car.GetObject());
  s.world.Frame(0.02f);
  EXPECT_FALSE(pelvis);
  EXPECT_THAT(s.world.FindAll<Joint>(true), testing::IsEmpty());
}

TEST(Driver, SitsOnlyInOpenOpponents) {
  SeatedDriver s("Lowen_Finch");
  for (const auto& [name, isOpen] : {std::pair{"Apex_One", true}, {"Pellaro_Roadster", true}, {"Torvane_GT", false}}) {
    QVC_Main& opponent = Content::Get().Make(s.world, name);
    opponent.isPlayer = false;
    s.world.Frame(0.001f);
    ASSERT_EQ(static_cast<bool>(opponent.qvc_driver), isOpen) << name;
    if (isOpen) {
      EXPECT_TRUE(opponent.qvc_driver->Find<MeshView>(Search::Children)->IsOn());
    }
  }
}

TEST(Driver, DoesNotChangeHowTheCarDrives) {
  const auto drive = [](bool hasDriver) {
    SeatedDriver s("Apex_One");
    s.car.qvc_driver->SetActive(hasDriver);
    s.ground.pedals = 1;
    s.ground.steer = 0.3f;
    s.ground.Drive(4);
    const Vec3 end = s.ground.Position();
    return std::array{end.x, end.y, end.z};
  };
  EXPECT_EQ(drive(true), drive(false));
}

}  // namespace
}  // namespace vehicle_view
