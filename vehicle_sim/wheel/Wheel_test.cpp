/*
 * Checks the friction curve on its own, then the wheel as part of a whole car. The car tests build
 * a ProvingGround from PlainCar, some with a callback that changes the car's settings, and then
 * inspect its wheels. Drive advances the simulation, so a change to the scene shows in the wheel's
 * state only after it. The tests compare the generic wheel that a car uses with the raycast wheel
 * behind it, and cover contact, grip, kerbs and the extra colliders.
 */
#include <gmock/gmock.h>

#include "vehicle_sim/testing/TestWorld.hpp"

namespace vehicle_sim {
namespace {

TEST(FrictionCurve, GrowsToItsPeakAndFallsToAPlateau) {
  QVS_WheelFrictionCurve curve;
  // The peak is a force of 6 at slip 3, and the plateau 5.5 from slip 4 on. Halfway down, at 3.5,
  // the force is 5.75. The sign of the slip doesn't matter, and slips 0 and 1 give the same force.
  Q3DW_GenericWheelFrictionCurve shape{1, 3, 6, 4, 5.5f, 1};
  const auto expect = [&](float factor) {
    const std::pair<float, float> kForces[] = {{0, 2.5577f}, {1, 2.5577f},  {2, 4.7332f}, {-2, 4.7332f},
                                               {3, 6},       {3.5f, 5.75f}, {4, 5.5f},    {10, 5.5f}};
    for (const auto& [slip, force] : kForces)
      EXPECT_NEAR(curve.Evaluate(slip), factor * force, factor * 1e-3f) << "at " << slip;
  };
  curve.SetShape(shape);
  expect(1);
  curve.Stiffness() = 2;
  expect(2);
  // The table is compared with a fresh curve of this shape, so the doubled stiffness has to go
  // first.
  curve.Stiffness() = 1;
  curve.SetPrecalculated(true, 10000, 100);
  for (float slip : {0.5f, 2.0f, 3.5f, 50.0f}) {
    QVS_WheelFrictionCurve exact;
    exact.SetShape(shape);
    EXPECT_NEAR(curve.Evaluate(slip), exact.Evaluate(slip), 0.03f);
  }
  curve.SetPrecalculated(false, 0, 0);
  curve.SetArraySize(0);
  // With an array size of 0 the rise is a straight line: twice the slip gives twice the force,
  // instead of 2.5577 and 4.7332 as above.
  EXPECT_NEAR(curve.Evaluate(1), 2.5263f, 1e-3f);
  EXPECT_NEAR(curve.Evaluate(2), 5.0526f, 1e-3f);
}

/// What a car reads and writes is the same whichever suspension carries it.
TEST(GenericWheel, KeepsItsLimitsInBothModes) {
  for (SuspensionType type :
       {SuspensionType::QVSFrictionsQVSSuspensions, SuspensionType::QVSFrictionsBuiltinSuspension}) {
    ProvingGround ground(TestResources(), PlainCar(type));
    const bool usesRaycasts = type == SuspensionType::QVSFrictionsQVSSuspensions;
    Q3DW_GenericWheelCollider& wheel = ground.Car().qvc_wheels[0]->wheelCollider;
    const Q3DW_WheelCollider& rays = *wheel.qvsWheelCollider;

    wheel.SetMotorTorque(-50);
    EXPECT_EQ(wheel.motorTorque(), -50);
    // The raycast wheel holds five times the torque that the car sets, while the car reads back
    // its own figure.
    EXPECT_EQ(rays.motorTorque, -250);
    wheel.SetBrakeTorque(300);
    EXPECT_EQ(wheel.brakeTorque(), 300);
    wheel.SetMass(0.2f);
    EXPECT_EQ(rays.Mass(), 1);
    wheel.SetMass(5000);
    EXPECT_EQ(rays.Mass(), 1000);
    for (const auto& [given, kept] : {std::pair{0, 1}, {2, 2}, {300, 250}}) {
      wheel.Set(&WheelTuning::longitudinalResolution, given);
      EXPECT_EQ(rays.tuning.longitudinalResolution, kept);
      // The limited value is stored in both modes, but a wheel on the built-in suspension reports
      // a resolution of 1.
      EXPECT_EQ(wheel.Get(&WheelTuning::longitudinalResolution), usesRaycasts ? kept : 1);
    }
    wheel.Set(&WheelTuning::LateralResolution, 11);
    EXPECT_EQ(rays.tuning.LateralResolution, 10);
    EXPECT_EQ(wheel.Get(&WheelTuning::applyShiftFromSlip), usesRaycasts);
    EXPECT_TRUE(wheel.Get(&WheelTuning::applyWheelForces));
    wheel.SetRadius(0);
    EXPECT_GT(rays.CentreRadius(), 0);
    if (usesRaycasts) continue;
    // The brake torque of 300 must not reach the built-in wheel, because UpdateWheel already
    // brakes the spin.
    EXPECT_EQ(wheel.builtinWheelCollider->brakeTorque, 0);
    Pose hub;
    Pose rim;
    wheel.builtinWheelCollider->GetWorldPose(hub.position, hub.rotation);
    rays.GetWorldPose(rim.position, rim.rotation);
    EXPECT_LT(Distance(rim.position, hub.position), 0.005f);
    // A quarter of 1300 kg is 325 kg. The figure comes from the built-in wheel in this mode, so
    // setting it to 1 changes nothing.
    EXPECT_NEAR(wheel.sprungMass(), 1300 / 4.0f, 30);
    wheel.SetSprungMass(1);
    EXPECT_NEAR(wheel.sprungMass(), 1300 / 4.0f, 30);
  }
}

TEST(RaycastWheel, DetectsTheGroundAndDroopsInTheAir) {
  ProvingGround ground(TestResources(), PlainCar());
  QVC_Wheel& wheel = *ground.Car().qvc_wheels[0];
  GenericWheelHit hit;
  ASSERT_TRUE(wheel.wheelCollider.GetGroundHit(hit));
  EXPECT_NEAR(hit.point.y, 0, 0.01f);
  EXPECT_EQ(hit.normal, Vec3::kUp);
  EXPECT_EQ(wheel.qvc_groundMaterial->physicMaterial, "Asphalt");

  ground.Car().GetObject().SetPosition({0, 5, 0});
  // In 0.1 s the car falls only about 5 cm from its 5 m, so the wheels stay clear of the ground.
  ground.Drive(0.1f);
  EXPECT_FALSE(wheel.wheelCollider.GetGroundHit(hit));
  EXPECT_FALSE(hit.collider);
  EXPECT_EQ(wheel.groundMaterialIndex, -1);
  Vec3 hub;
  Quat rotation;
  wheel.wheelCollider.GetWorldPose(hub, rotation);
  EXPECT_NEAR(wheel.GetObject().Position().y - hub.y, 0.1f, 0.06f);  // it hangs down
}

TEST(RaycastWheel, TakesItsGripFromTheSurface) {
  ProvingGround ground(TestResources(), PlainCar());
  QVC_Wheel& wheel = *ground.Car().qvc_wheels[0];
  for (const auto& [material, index] :
       {std::pair{"Grass", 1}, {"Dirt (Copy)", 4}, {"Marble", 0}, {"Sand", 2}, {"", 0}}) {
    // Renames the material of the very collider the wheel stands on; the steps that follow have to
    // pick it up. "Dirt (Copy)" must still find its own entry, while "Marble" ends at index 0.
    wheel.wheelHit.collider->material = material;
    ground.Drive(0.04f);
    ASSERT_EQ(wheel.groundMaterialIndex, index) << material;
    EXPECT_EQ(wheel.wheelCollider.qvsWheelCollider->sidewaysFriction.Stiffness(),
              wheel.qvc_groundMaterial->sidewaysFriction_Stiffness);
  }
}

TEST(RaycastWheel, StopsAtAKerbWithoutBouncing) {
  ProvingGround ground(TestResources(), PlainCar(SuspensionType::QVSFrictionsQVSSuspensions, [](QVC_Main& car) {
                         car.qvcVS.frontActiveCollisionAnterior = true;
                         // A hull only 1 m long keeps the body from hitting the kerb before the
                         // wheels do.
                         car.GetObject().Find("Hull")->Get<BoxCollider>()->size.z = 1;
                       }));
  Object& kerb = ground.GetWorld().Create("Kerb");
  kerb.SetPosition({0, 0, 4});
  kerb.Add<BoxCollider>().size = {10, 2, 1};
  ground.Car().vehicleRigidbody->velocity = {0, 0, 4};
  bool touched = false;
  float back = 0;
  float furthest = 0;
  // Sampled at each step, since the contact and the rebound may be over by the end of the drive.
  ground.onStep = [&] {
    touched |= ground.Car().qvc_wheels[0]->wheelCollider.isGrounded(kFront);
    back = std::max(back, -ground.ForwardSpeed());
    furthest = std::max(furthest, ground.Position().z);
  };
  ground.Drive(2);
  EXPECT_TRUE(touched);
  // The kerb is 1 m deep around z = 4, so its face is at 3.5, and the car's position has to stay
  // below 2.2. Any rebound must be slower than the 4 m/s of the approach.
  EXPECT_LT(furthest, 3.5f - 1.3f);
  EXPECT_LT(back, 4);
}

/// Front and rear are those of the car, wherever it stands.
TEST(RaycastWheel, EnablesItsTopColliderOnlyWithoutUpwardRays) {
  ProvingGround ground(TestResources(), PlainCar(SuspensionType::QVSFrictionsQVSSuspensions, [](QVC_Main& car) {
                         // Facing backwards, the car would fail here if front and rear were told
                         // apart by world axes.
                         car.GetObject().SetPositionAndRotation({0, 0.6f, -50}, Quat::Euler(0, 180, 0));
                         car.qvcVS.useAnteriorTopWheelCollider = car.qvcVS.useRimCollider = true;
                       }));
  QVC_Main& car = ground.Car();
  const Object& front = car.qvc_wheels[0]->GetObject();
  const Object& rear = car.qvc_wheels[3]->GetObject();
  ASSERT_TRUE(front.Find("Top collider") && rear.Find("Rim Mesh Collider"));
  EXPECT_FALSE(rear.Find("Top collider"));
  EXPECT_FALSE(front.Find("Top collider")->IsActiveSelf());
  car.qvcVS.topActiveCollisionAnterior = false;
  // The changed setting reaches the colliders through this call. The child count below shows that
  // applying it again adds no duplicates.
  car.SetQVSColliderParameters();
  EXPECT_TRUE(front.Find("Top collider")->IsActiveSelf());
  EXPECT_EQ(front.Children().size(), 2u);
}

}  // namespace
}  // namespace vehicle_sim
