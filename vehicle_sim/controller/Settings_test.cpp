/*
 * Tests the values derived from a car's settings, and the engine, fuel and tyre behaviour that
 * depends on them. The tests built on PlainCarTest prepare its car, call an update or drive for a
 * moment so that the simulation takes the change up, and compare the outcome with expected
 * figures. The Tyres test calls the static grip functions directly and needs no car.
 */
#include <gmock/gmock.h>

#include "vehicle_sim/controller/RaceValues.hpp"
#include "vehicle_sim/testing/TestWorld.hpp"

namespace vehicle_sim {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

class Settings : public PlainCarTest {
 protected:
  std::vector<bool> Driven() {
    std::vector<bool> driven;
    for (const QVC_WheelSettings& wheel : settings.qvcWheelSettings) driven.push_back(wheel.isMotorTorque);
    return driven;
  }
};

TEST_F(Settings, SpreadTheGears) {
  std::vector<float> speeds;
  for (const QVC_Gear& gear : settings.gearLimits) speeds.push_back(gear.targetSpeed);
  // The last target speed is 140 km/h and the others are fractions of it: (1/5)^1.5 * 140 = 12.52
  // and (2/5)^1.5 * 140 = 35.42.
  EXPECT_THAT(speeds, ElementsAre(FloatNear(12.52f, 0.01f), FloatNear(35.42f, 0.01f), FloatNear(65.07f, 0.01f),
                                  FloatNear(100.18f, 0.01f), FloatNear(140, 0.01f)));
  // Requests outside 1 to 8 are clamped; 6 passes unchanged.
  for (const auto& [asked, built] : {std::pair{0, 1}, {9, 8}, {6, 6}}) {
    settings.numberOfGears = asked;
    car.UpdateGearLimits();
    EXPECT_EQ(static_cast<int>(settings.gearLimits.size()), built);
  }
}

TEST_F(Settings, LimitTheSteeringWithSpeed) {
  ground.steer = 1;
  // The expected lock falls as the speed rises. The tolerance is a thirtieth of the angle, so
  // about 1.2 degrees at 20 km/h.
  for (const auto& [kph, lock] : {std::pair{20.0f, 36.39f}, {50, 18.82f}, {100, 7.23f}}) {
    car.vehicleRigidbody->velocity = car.GetObject().Forward() * (kph / 3.6f);
    ground.Drive(0.02f);
    ground.Drive(0.02f);
    EXPECT_NEAR(car.currentMaximumSteeringAngle, lock, lock / 30);
  }
}

TEST_F(Settings, SelectTheDrivenWheels) {
  using Type = VehicleDriveType;
  const std::pair<Type, std::vector<bool>> kTypes[] = {{Type::FrontWheelDrive, {true, true, false, false}},
                                                       {Type::RearWheelDrive, {false, false, true, true}},
                                                       {Type::FourWheelDrive, {true, true, true, true}}};
  for (const auto& [type, driven] : kTypes) {
    settings.vehicleDriveType = type;
    car.UpdateVehicleDriveType();
    EXPECT_EQ(Driven(), driven);
  }
}

TEST_F(Settings, LoadTheWheelsByTheCentreOfMass) {
  car.vehicleRigidbody->mass = 1000;
  car.vehicleRigidbody->SetCentreOfMass({0, 0, 0.26f});
  car.CalculateSprungMass();
  // Six tenths of the mass rest on the front axle, 600 kg for two wheels, and 400 kg on the rear.
  // Wheel 0 is a front wheel and wheel 3 a rear one.
  EXPECT_NEAR(car.qvc_wheels[0]->wheelCollider.sprungMass(), 300, 0.1f);
  EXPECT_NEAR(car.qvc_wheels[3]->wheelCollider.sprungMass(), 200, 0.1f);
}

TEST_F(Settings, DeriveSpringsFromTheNaturalFrequency) {
  settings.setForceAppPointDistanceSpringDamper = settings.setSuspensionDistance = true;
  settings.naturalFrequency = 10;
  settings.dampingRatio = 0.8f;
  QVC_Wheel& wheel = *car.qvc_wheels[0];
  wheel.wheelCollider.SetSprungMass(400);
  wheel.UpdateWheelDistance();
  // The spring is mass * frequency^2 = 400 * 100, and the damper 2 * ratio * sqrt(spring * mass) =
  // 1.6 * 4000. The distance is twice the static deflection, 2 * 400 * 9.81 / 40000 m.
  EXPECT_NEAR(wheel.wheelCollider.suspensionSpring().spring.y, 40000, 1);
  EXPECT_NEAR(wheel.wheelCollider.suspensionSpring().damper.y, 6400, 1);
  EXPECT_NEAR(wheel.wheelCollider.suspensionDistance(), 0.1962f, 1e-4f);
}

TEST_F(Settings, WeighTheFuel) {
  // The figures amount to one kilogram per litre on top of 1275 kg: 25 litres give 1300 and 5 give
  // 1280.
  for (const auto& [litres, mass] : {std::pair{25.0f, 1300.0f}, {50, 1325}, {5, 1280}}) {
    settings.currentFuelAmount = litres;
    ground.Drive(0.02f);
    EXPECT_NEAR(car.vehicleRigidbody->mass, mass, 0.1f);
  }
  settings.currentFuelAmount = 0;
  ground.Drive(3);
  EXPECT_FALSE(car.engineRunning);
}

TEST_F(Settings, CoolAStandingEngine) {
  car.engineRunning = false;
  car.engineRPM = 0;
  settings.useCoolingFan = false;
  settings.engineTemperature = 100;
  ground.Drive(1);
  EXPECT_NEAR(settings.engineTemperature, 100 - 50 * 0.003485f, 0.001f);  // the air has 25 °C
}

TEST_F(Settings, ChangeTheRideHeightOfRaycastWheels) {
  const float before = ground.Position().y;
  settings.front_BuiltinSuspension_Distance *= 1.4f;
  settings.rear_BuiltinSuspension_Distance *= 1.4f;
  // The new distances reach the wheels through this call, and the two seconds of driving give the
  // car time to settle before its height is compared.
  car.UpdateSuspensionSettings();
  ground.Drive(2);
  EXPECT_NEAR(ground.Position().y - before, 0.06f, 0.01f);
}

/// What the tables and parts say must reach engine, gears, drive and weight, whatever the template said.
TEST_F(Settings, ApplyRaceValues) {
  RaceValues values;
  values.mass = 1640;
  values.maximumSpeed_kph = 302;
  values.motorTorque = 430;
  values.maxEngineTorqueAtRPM = 4800;
  values.minimumRPM = 800;
  values.maximumRPM = 7200;
  values.brakeTorque = 600;
  values.handbrakeTorque = 2100;
  values.hasBoost = true;
  values.boostTorque = 120;
  values.transmissionShiftSpeed = 5;
  values.driveType = VehicleDriveType::RearWheelDrive;
  values.front = AxleChoice{.camber = 3, .suspensionDistance = 0.12f, .wheelRadiusScale = 1.1f};
  const float delay = settings.gearShiftingDelay;
  // A second round exposes a value that is scaled twice: the shifting delay would end at a
  // quarter, not at half.
  for (int spawn = 0; spawn < 2; ++spawn) {  // nothing may add up
    car.ApplyRaceValues(values);
    ground.Drive(0.1f);
  }
  EXPECT_NEAR(car.vehicleRigidbody->mass, 1640, 0.1f);
  EXPECT_NEAR(settings.motorTorqueFunction.Evaluate(4800), 430, 0.1f);
  EXPECT_NEAR(settings.gearLimits.back().maxSpeed, 302, 0.1f);
  EXPECT_EQ(Driven(), (std::vector<bool>{false, false, true, true}));
  EXPECT_EQ(car.numWheelMotorTorque, 2);
  EXPECT_EQ(settings.neutroEnterThreshold, 1440);
  EXPECT_EQ(settings.neutroExitThreshold, 812);
  EXPECT_NEAR(settings.gearShiftingDelay, delay / 2, 1e-6f);
  float sprung = 0;
  // The wheel loads must add up to the new mass, which shows that they were recalculated after it
  // was set.
  for (const auto& wheel : car.qvc_wheels) sprung += wheel->wheelCollider.sprungMass();
  EXPECT_NEAR(sprung, 1640, 1);
  const QVC_Wheel& front = *car.qvc_wheels[1];
  const QVC_Wheel& rear = *car.qvc_wheels[3];
  // 0.33 * 1.1 = 0.363; the rear axle has no choice and keeps 0.33.
  EXPECT_NEAR(front.wheelCollider.radius(), 0.363f, 1e-5f);
  EXPECT_NEAR(front.wheelCollider.suspensionDistance(), 0.12f, 1e-5f);
  EXPECT_NEAR(front.GetObject().LocalRotation().EulerAngles().z, 3, 1e-3f);
  EXPECT_NEAR(rear.wheelCollider.radius(), 0.33f, 1e-5f);

  // Zero must clear the earlier 3 degrees, although 0 keeps the old value for the suspension
  // distance.
  values.front->camber = 0;
  car.ApplyRaceValues(values);
  ground.Drive(0.1f);
  EXPECT_EQ(front.GetObject().LocalRotation(), Quat{});

  car.ApplyRaceValues({});  // a missing row leaves what was there
  EXPECT_NEAR(settings.motorTorqueFunction.Evaluate(4800), 430, 0.1f);
  EXPECT_NEAR(car.vehicleRigidbody->mass, 1640, 0.1f);
}

TEST_F(Settings, WearAndHeatTyresUntilNewOnesCome) {
  settings.tireSystem = true;
  settings.tireTypes.emplace_back().tireWeathers.resize(1);
  car.SelectTires(0);
  const QVC_Wheel& wheel = *car.qvc_wheels[0];
  const QVC_WheelSettings& tyre = settings.qvcWheelSettings[0];
  ground.Drive(0.02f);
  EXPECT_NEAR(tyre.tireTemperature, 125 - 0.00175f, 2e-4f);  // in air of 25 °C
  EXPECT_NEAR(wheel.tirePressure, 1.654f, 1e-3f);
  // The expected grip is the product of the factors for temperature and pressure, about 0.974.
  EXPECT_NEAR(wheel.totalGripReduction, 0.9785f * 0.9953f, 1e-3f);

  ground.pedals = ground.steer = 1;
  ground.Drive(20);
  EXPECT_LT(tyre.tireIntegrity, 0.99f);
  EXPECT_GT(tyre.tireTemperature, 130);
  EXPECT_GT(wheel.currentWheelFrictionAmplifier, 1);
  car.ResetAllTiresParameters();
  EXPECT_EQ(tyre.tireIntegrity, 1);
  EXPECT_EQ(tyre.tireTemperature, 125);
  car.SelectTires(3);  // there is no such compound
  car.UpdateTires();
  // Without a valid compound the factor is 1, which means no reduction.
  EXPECT_EQ(wheel.totalGripReduction, 1);
}

TEST_F(Settings, WeakenAHotEngine) {
  ground.pedals = 1;
  for (const auto& [heat, kept] : {std::pair{80.0f, 1.0f}, {125, 0.3f}, {140, 0}}) {
    settings.engineTemperature = heat;
    // Engine is called directly, so no driving changes the temperature that was just set.
    car.Engine();
    EXPECT_NEAR(car.highTempReductionTorque, kept, 1e-5f);
  }
  settings.engineTemperature = 161;
  // Heat this high must stop the engine, not merely take away its torque.
  EXPECT_GT(ground.DriveUntil([&] { return !car.engineRunning; }, 5), 0);
}

TEST_F(Settings, ClampTheGearWhenGearsAreRemoved) {
  // The clamp is put to the test only if the cruise has gone beyond second gear.
  ground.Cruise(160);
  settings.numberOfGears = 2;
  car.UpdateGearLimits();
  ground.Drive(0.1f);
  EXPECT_EQ(car.currentGear, 2);
}

TEST(Tyres, GripByHeatAndPressure) {
  const QVC_TireType tyre;
  for (const auto& [heat, grip] : {std::pair{25.0f, 0.81f}, {100, 0.93f}, {125, 0.978507f}, {225, 1.086174f}})
    EXPECT_NEAR(QVC_Main::CalculateGripFromTemperature(tyre, heat), grip, 1e-5f);
  // Grip peaks at 1.8. Close to it the loss is the same on both sides and grows with the square of
  // the distance: 0.005 at 0.15 and 0.02 at 0.3.
  const std::pair<float, float> kPressures[] = {{1.0f, 0.893341f}, {1.5f, 0.98f}, {1.65f, 0.995f},   {1.8f, 1},
                                                {1.95f, 0.995f},   {2.1f, 0.98f}, {2.4f, 0.949579f}, {3.6f, 0.8683f}};
  for (const auto& [pressure, grip] : kPressures)
    EXPECT_NEAR(QVC_Main::CalculateGripFromPressure(tyre, pressure), grip, 1e-5f) << pressure;
}

}  // namespace
}  // namespace vehicle_sim
