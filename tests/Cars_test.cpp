#include <gmock/gmock.h>

#include "tests/Paddock.hpp"
#include "vehicle_sim/authoring/SettingsEdits.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"

namespace {

using vehicle_sim::ProvingGround;
using vehicle_sim::QVC_Main;

tests::Paddock& Paddock() {
  static tests::Paddock& paddock = *new tests::Paddock;
  return paddock;
}

class Cars : public testing::TestWithParam<std::string> {
 protected:
  static const records::VehiclePerformanceConfig& Row() {
    const auto& rows = Paddock().Tables().Of<records::VehicleConfig>().List();
    const auto found = std::ranges::find(rows, GetParam(), &records::VehicleConfig::prefabname);
    return *Paddock().Tables().Of<records::VehiclePerformanceConfig>().GetConfigByID(found->id());
  }

  ProvingGround ground{Paddock().Resources(),
                       [](engine::World& world) -> QVC_Main& { return Paddock().Car(world, GetParam()); },
                       Paddock().Types()};
  QVC_Main& car = ground.Car();
};

TEST_P(Cars, RestOnTheirWheelsAtTheModelledHeight) {
  EXPECT_NEAR(ground.Position().y, 0, 0.015f);
  for (const auto& wheel : car.qvc_wheels) {
    EXPECT_TRUE(wheel->wheelCollider.isGrounded());
    ASSERT_TRUE(wheel->wheelModel);
    EXPECT_NEAR(wheel->wheelModel->Position().y, wheel->radius, 0.02f);
    const engine::Object& caliper = *car.calipersMeshes.at(static_cast<size_t>(wheel->index));
    EXPECT_LT(Distance(caliper.Position(), wheel->wheelModel->Position()), 0.001f);
  }
}

TEST_P(Cars, UseTheirTableValues) {
  const records::VehiclePerformanceConfig& row = Row();
  EXPECT_NEAR(car.vehicleRigidbody->mass, row.weight(), 0.5f);
  EXPECT_NEAR(car.qvcVS.motorTorqueFunction.Evaluate(row.maxenginetorquerpm()), row.maxenginetorque(), 0.5f);
  EXPECT_NEAR(car.qvcVS.gearLimits.back().maxSpeed, row.maxspeed(), 0.5f);
  EXPECT_EQ(static_cast<int>(car.qvcVS.gearLimits.size()), row.gearcount());
  for (size_t i = 0; i < 4; ++i)
    EXPECT_EQ(car.qvcVS.qvcWheelSettings[i].isMotorTorque, row.drivemode() == 3 || (i < 2) == (row.drivemode() == 1));
}

TEST_P(Cars, ApplyRaceValuesWithinFiveSteps) {
  const vehicle_sim::RaceValues values{
      .mass = 1500,
      .maximumSpeed_kph = 240,
      .motorTorque = 333,
      .maxEngineTorqueAtRPM = 4400,
      .minimumRPM = 900,
      .maximumRPM = 7000,
      .driveType = vehicle_sim::VehicleDriveType::FrontWheelDrive,
      .front = vehicle_sim::AxleChoice{.camber = 2, .suspensionDistance = 0.13f, .wheelRadiusScale = 1.05f},
      .rear = vehicle_sim::AxleChoice{.camber = 4, .suspensionDistance = 0.17f, .wheelRadiusScale = 1.1f}};
  car.ApplyRaceValues(values);
  ground.Drive(5 * 0.02f);
  EXPECT_EQ(car.vehicleRigidbody->mass, 1500);
  EXPECT_FLOAT_EQ(car.qvcVS.motorTorqueFunction.Evaluate(4400), 333);
  EXPECT_FLOAT_EQ(car.qvcVS.gearLimits.back().maxSpeed, 240);
  float sprung = 0;
  for (const auto& wheel : car.qvc_wheels) {
    const vehicle_sim::AxleChoice& chosen = wheel->isFront ? *values.front : *values.rear;
    const float camber = engine::DeltaAngle(0, wheel->GetObject().LocalRotation().EulerAngles().z);
    EXPECT_NEAR(camber, wheel->isRight ? chosen.camber : -chosen.camber, 1e-3f);
    EXPECT_FLOAT_EQ(wheel->wheelCollider.suspensionDistance(), chosen.suspensionDistance);
    EXPECT_FLOAT_EQ(wheel->wheelCollider.radius(), wheel->Axle().Suspension_Radius * chosen.wheelRadiusScale);
    EXPECT_EQ(car.qvcVS.qvcWheelSettings[static_cast<size_t>(wheel->index)].isMotorTorque, wheel->isFront);
    sprung += wheel->wheelCollider.sprungMass();
  }
  EXPECT_NEAR(sprung, 1500, 0.1f);
}

TEST_P(Cars, HaveAllVehicleSounds) {
  vehicle_sim::QVC_VehicleSettings loaded = car.qvcVS;
  vehicle_sim::SettingsEdits::Load_default_audioClips(loaded, *car.kit->resources);
  vehicle_sim::SettingsEdits::Load_audioClip_NOS(loaded, *car.kit->resources);
  EXPECT_TRUE(engine::FieldsOf<vehicle_sim::QVC_VehicleSettings>().Equal(&loaded, &car.qvcVS));
}

TEST_P(Cars, MatchTheirGarageStats) {
  ground.pedals = 1;
  const float to60 = ground.DriveUntil([&] { return ground.Speed() >= 96.6f; });
  EXPECT_NEAR(to60, Row().zeroto60(), Row().zeroto60() / 20);
  const float topSpeed = Row().maxspeed();
  EXPECT_GT(ground.DriveUntil([&] { return ground.Speed() > 0.97f * topSpeed; }, 120), 0) << ground.Speed();
  ground.Drive(10);
  EXPECT_LT(ground.Speed(), 1.03f * topSpeed);
}

TEST_P(Cars, RunStraightAgainAfterATapAtFullSpeed) {
  ground.Cruise(170, 1);
  const float heading = car.GetObject().Forward().x;
  ground.pedals = ground.steer = 1;
  ground.Drive(0.1f);
  ground.steer = 0;
  ground.Drive(1.5f);
  EXPECT_NEAR(car.GetObject().Forward().x - heading, 0.04f, 0.025f) << "about two degrees";
  EXPECT_NEAR(car.vehicleRigidbody->angularVelocity.y, 0, 0.005f);
}

TEST_P(Cars, SlowDownWithoutThrottle) {
  ground.Cruise(100, 1);
  ground.pedals = 0;
  ground.Drive(5);
  EXPECT_LT(ground.Speed(), 95);
  EXPECT_GT(ground.Speed(), 80);

  // In the end the car creeps in first gear, or stands if the brake is touched. The idling engine pushes it no faster.
  float lowestRevs = car.engineRPM;
  ground.onStep = [&] { lowestRevs = std::min(lowestRevs, car.engineRPM); };
  ground.Drive(120);
  ground.onStep = {};
  EXPECT_EQ(car.currentGear, 1);
  EXPECT_LT(ground.Speed(), 15);
  EXPECT_GT(lowestRevs, car.qvcVS.minimumRPM / 2);
  ground.Cruise(60, 1);
  ground.pedals = -0.1f;
  ground.Drive(20);
  EXPECT_LT(ground.Speed(), 2);
}

/// With digital inputs a car may slide, but it recovers.
TEST_P(Cars, RecoverFromRoughInput) {
  const auto slide = [&] {
    const engine::Vec3 motion = car.GetObject().Rotation().Inverse() * car.vehicleRigidbody->velocity;
    return std::abs(std::atan2(motion.x, motion.z)) / engine::kDegrees;
  };
  ground.Cruise(120);
  float worst = 0;
  ground.onStep = [&] { worst = std::max(worst, slide()); };
  for (int i = 0; i < 6; ++i) {
    ground.steer = i % 2 ? 1 : -1;
    ground.pedals = i % 3 ? 1 : -1;
    ground.Drive(0.7f);
  }
  ground.steer = ground.pedals = 0;
  EXPECT_LT(worst, 30);
  EXPECT_GT(ground.DriveUntil([&] { return slide() < 3; }, 3), 0);
}

TEST_P(Cars, StopUprightAtAWallAndBackOff) {
  ground.Cruise(180);
  engine::Object& wall = ground.GetWorld().Create("Wall");
  wall.SetPosition(ground.Position() + engine::Vec3{0, 0.55f, 30});
  auto& barrier = wall.Add<engine::BoxCollider>();
  barrier.size = {60, 1.1f, 1};
  barrier.material = "Barrier";
  float highest = 0;
  float steepest = 1;
  ground.onStep = [&] {
    highest = std::max(highest, ground.Position().y);
    steepest = std::min(steepest, car.GetObject().Up().y);
  };
  ground.pedals = 0.3f;
  ground.Drive(3);
  EXPECT_LT(highest, 0.7f);
  EXPECT_GT(steepest, 0.85f);
  ground.pedals = -1;
  EXPECT_GT(ground.DriveUntil([&] { return ground.ForwardSpeed() < -1; }, 8), 0);
}

/// By hand a driver can choose a gear that is far too high or too low for the speed, and brake at once.
TEST_P(Cars, StopInAnyGear) {
  const float fast = 0.8f * Row().maxspeed();
  /// The way to a stop, divided by the square of the speed.
  const auto brake = [&] {
    const float speed = ground.Speed();
    const engine::Vec3 start = ground.Position();
    ground.pedals = -1;
    EXPECT_GT(ground.DriveUntil([&] { return ground.Speed() < 2; }, 30), 0);
    const float way = Distance(start, ground.Position());
    ground.GetWorld().Frame(0.02f);
    car.GetObject().SetPosition({0, ground.Position().y, 0});
    return way / (speed * speed);
  };
  ground.Cruise(fast);
  const float automatic = brake();
  for (int gear = car.qvcVS.numberOfGears; gear >= 0; --gear)
    for (const float pause : {0.0f, 2.0f}) {
      car.qvcVS.automaticGear = true;
      ground.Cruise(fast);
      car.qvcVS.automaticGear = false;
      ground.pedals = 1;
      while (car.currentGear > gear) {
        car.GearShiftDn();
        ground.Drive(0.02f);
      }
      ground.Drive(pause);
      EXPECT_LT(brake(), 1.3f * automatic) << "gear " << gear << ", " << pause << " s after the change";
    }
}

/// A player who taps the gas to hold a speed hears no gear change after another.
TEST_P(Cars, KeepTheirGearAtASteadySpeed) {
  for (float kph = 10; kph < Row().maxspeed(); kph += 2) {
    ground.Cruise(kph, 1);
    int changes = 0;
    int gear = car.nextGear;
    ground.onStep = [&] {
      changes += std::exchange(gear, car.nextGear) != gear;
      ground.pedals = ground.Speed() < kph ? 1 : 0;
    };
    ground.Drive(20);
    ground.onStep = {};
    EXPECT_LE(changes, 2) << kph << " km/h";
    car.GetObject().SetPosition({0, ground.Position().y, 0});
  }
}

INSTANTIATE_TEST_SUITE_P(All, Cars,
                         testing::Values("Lowen_Finch", "Brennic_Coupe", "Norvik_GX", "Farrow_Bronzo",
                                         "Pellaro_Roadster", "Mizuro_Arrow", "Ellmark_Bruiser", "Drennok_ZX",
                                         "Torvane_GT", "Pellaro_Nine", "Averro_RS", "Lirento_Tempesta", "Calvessa_Vela",
                                         "Mercourt_12", "Apex_One"),
                         [](const auto& name) { return name.param; });

}  // namespace
