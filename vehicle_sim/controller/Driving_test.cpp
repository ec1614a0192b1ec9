/*
 * Drives simulated cars over a ProvingGround and checks speeds, gears, boost, trailer, driver and
 * odd settings. Most tests build a ground from TestResources and a car factory, set pedals, steer
 * and handbrake, and let time pass with Drive or DriveUntil; others compare whole sets of
 * DriveMetrics. They count on inputs staying set until changed, so a phase starts from the state
 * the one before it left. Values that matter between two readings are collected through onStep,
 * and some tests write to the car's fields to reach states that are hard to drive into.
 */
#include <gmock/gmock.h>

#include "vehicle_sim/controller/QVC_Trailer.hpp"
#include "vehicle_sim/testing/DriveMetrics.hpp"
#include "vehicle_sim/testing/TestWorld.hpp"

namespace vehicle_sim {
namespace {

/// Regression ranges for both suspension types.
TEST(Driving, MetricsStayInRange) {
  // The member pointer picks the metric, so one table serves both suspensions. Each pair holds a
  // lower and an upper bound, both inclusive.
  struct Range {
    const char* name;
    float DriveMetrics::*metric;
    std::pair<float, float> usesRaycasts, builtin;
  };
  using F = DriveMetrics;
  // The ranges differ where the suspensions do: a grip at 80 of 0.9 passes on builtin wheels (0.85
  // to 1.1) but fails on rays (0.95 to 1.17).
  const Range kRanges[] = {{"0 to 100", &F::timeTo100Kph, {3.7f, 4.5f}, {3.9f, 4.9f}},
                           {"0 to 200", &F::timeTo200Kph, {10.2f, 12.4f}, {10.5f, 12.9f}},
                           {"top speed", &F::topSpeed, {190, 210}, {190, 210}},
                           {"braking", &F::brakingDistance, {24, 29}, {25, 32}},
                           {"grip at 80", &F::grip80, {0.95f, 1.17f}, {0.85f, 1.1f}},
                           {"grip at 140", &F::grip140, {0.95f, 1.3f}, {0.9f, 1.3f}},
                           {"rebound", &F::rebound, {0, 0.99f}, {0, 0.99f}},
                           {"rest", &F::restError, {0, 0.01f}, {0, 0.01f}},
                           {"slalom", &F::slalom, {95, 125}, {70, 110}}};
  for (bool usesRaycasts : {true, false}) {
    // One measurement per suspension serves all nine rows. A failed EXPECT doesn't end the loop,
    // so a single run shows every metric that is out of range.
    const DriveMetrics metrics =
        DriveMetrics::Measure(TestResources(), PlainCar(usesRaycasts ? SuspensionType::QVSFrictionsQVSSuspensions
                                                                     : SuspensionType::QVSFrictionsBuiltinSuspension));
    for (const Range& range : kRanges) {
      const auto& [min, max] = usesRaycasts ? range.usesRaycasts : range.builtin;
      EXPECT_GE(metrics.*range.metric, min) << range.name << (usesRaycasts ? " on rays" : " on builtin wheels");
      EXPECT_LE(metrics.*range.metric, max) << range.name << (usesRaycasts ? " on rays" : " on builtin wheels");
    }
  }
}

/// Whatever happened before, the car goes where the driver wants, and soon.
TEST(Gearbox, NeverGetsStuck) {
  // First before brings the car into a state, then pedals is held: 1 has to move it forwards, -1
  // backwards.
  struct Situation {
    const char* name;
    std::function<void(ProvingGround&)> before;
    float pedals;
  };
  std::vector<Situation> situations = {
      {"start", [](ProvingGround&) {}, 1},
      {"gentle stop and go",
       [](ProvingGround& ground) {
         ground.Cruise(20, 1);
         ground.pedals = -0.2f;
         ground.DriveUntil([&] { return ground.Speed() < 0.3f; });
         ground.pedals = 0;
         ground.Drive(1);
       },
       1},
      {"reverse from rest", [](ProvingGround&) {}, -1},
      {"reverse after a full stop",
       [](ProvingGround& ground) {
         ground.Cruise(100);
         ground.pedals = -1;
         // Ends with the brake still down, so the same pedal position has to turn from braking
         // into reversing.
         ground.DriveUntil([&] { return ground.Speed() < 0.5f; });
       },
       -1},
      {"forwards out of reverse",
       [](ProvingGround& ground) {
         ground.pedals = -1;
         ground.Drive(3);
         ground.pedals = 1;
         // Hands over while the car may still be rolling backwards at up to 0.5.
         ground.DriveUntil([&] { return ground.ForwardSpeed() > -0.5f; });
       },
       1},
      {"lifted throttle",
       [](ProvingGround& ground) {
         ground.Cruise(60);
         ground.pedals = 0;
         ground.Drive(4);
         // Takes the speed away at once, so the gearbox gets no gradual slowing during which it
         // could shift down.
         ground.Car().vehicleRigidbody->velocity = {};
         ground.Drive(1);
       },
       1},
      {"reset during a change",
       [](ProvingGround& ground) {
         ground.pedals = 1;
         // Asking for a gear above 0 as well skips any change that happens before a forward gear
         // is in.
         ground.DriveUntil([&] { return ground.Car().changingGear && ground.Car().currentGear > 0; });
         ground.Car().ResetQVC();
         ground.pedals = 0;
         ground.Drive(0.2f);
       },
       1},
      {"reset with manual gears",
       [](ProvingGround& ground) {
         ground.Cruise(60);
         ground.Car().qvcVS.automaticGear = false;
         // The setting needs time to reach the car: ApplyThrottleAndBrakeInputToVehicle copies it
         // into automaticGear.
         ground.Drive(0.1f);
         ground.Car().ResetQVC();
       },
       1},
      {"reset during a change by hand",
       [](ProvingGround& ground) {
         ground.Cruise(120);
         ground.Car().qvcVS.automaticGear = false;
         ground.Drive(0.1f);
         ground.Car().GearShiftDn();
         // No time passes after GearShiftDn, so the reset meets the change at its very beginning.
         ground.Car().ResetQVC();
       },
       1},
      {"engine off and on",
       [](ProvingGround& ground) {
         ground.Car().ToggleEngine();
         // ToggleEngine only requests the stop. Until engineRunning is false a second call would
         // do nothing, and the engine would not be started again.
         ground.DriveUntil([&] { return !ground.Car().engineRunning; });
         ground.Car().ToggleEngine();
         ground.Drive(0.1f);
       },
       1},
      {"switched off during a change",
       [](ProvingGround& ground) {
         ground.pedals = 1;
         ground.DriveUntil([&] { return ground.Car().changingGear; });
         // The object is inactive for 0.1 s in the middle of a change, so the change can't simply
         // run to its end.
         ground.Car().GetObject().SetActive(false);
         ground.Drive(0.1f);
         ground.Car().GetObject().SetActive(true);
       },
       1}};
  // Adds ten cases, five gears in two directions. With the eleven above and two suspensions that
  // makes 42 drives. The gear is captured by value because the function runs after this loop has
  // ended.
  for (int gear = 1; gear <= 5; ++gear)
    for (float pedals : {1.0f, -1.0f})
      situations.push_back({pedals > 0 ? "wall and on" : "wall and back",
                            [gear](ProvingGround& ground) {
                              ground.pedals = 1;
                              ground.DriveUntil([&] { return ground.Car().currentGear == gear; });
                              Object& wall = ground.GetWorld().Create("Wall");
                              wall.SetPosition(ground.Position() + Vec3{0, 0, 10});
                              wall.Add<BoxCollider>().size = {20, 10, 1};
                              // Full throttle against the wall holds the car back for 3 s,
                              // whatever gear it arrived in. Removing the wall then leaves the way
                              // free for the check.
                              ground.Drive(3);
                              ground.GetWorld().Destroy(wall);
                            },
                            pedals});
  for (SuspensionType type :
       {SuspensionType::QVSFrictionsQVSSuspensions, SuspensionType::QVSFrictionsBuiltinSuspension})
    for (const Situation& situation : situations) {
      // Each situation gets its own ground, so nothing carries over from the one before.
      ProvingGround ground(TestResources(), PlainCar(type));
      situation.before(ground);
      ground.pedals = situation.pedals;
      // Multiplying by the pedals makes one condition fit both directions: -1.5 in reverse times
      // -1 is 1.5, which is above 1. A result that isn't positive counts as not getting there
      // within 2 s.
      const float seconds = ground.DriveUntil([&] { return ground.ForwardSpeed() * situation.pedals > 1; }, 2);
      EXPECT_GT(seconds, 0) << situation.name << ", type " << static_cast<int>(type) << ", gear "
                            << ground.Car().currentGear;
    }
}

/// By hand the driver has to shift down: a slipping clutch doesn't make up for a gear that is too high.
TEST(Gearbox, PullsAwayInALowGearOnly) {
  // Returns the speed after 2 s of full throttle from rest, having shifted up the given number of
  // times.
  const auto speedIn = [](int gear) {
    ProvingGround ground(TestResources(), PlainCar());
    ground.Car().qvcVS.automaticGear = false;
    ground.handbrake = 1;
    // The handbrake holds the car while the gears go in, and the second after each shift lets that
    // change finish before the next one is asked for.
    for (int i = 0; i < gear; ++i) {
      ground.Car().GearShiftUp();
      ground.Drive(1);
    }
    ground.handbrake = 0;
    ground.pedals = 1;
    ground.Drive(2);
    return ground.Speed();
  };
  const float inFirst = speedIn(1);
  EXPECT_GT(inFirst, 30);
  // Second gear is left out of the comparison. If first reaches 40, gears 3 to 5 must stay below
  // 20.
  for (int gear = 3; gear <= 5; ++gear) EXPECT_LT(speedIn(gear), inFirst / 2) << gear;
}

/// Far from the origin, a force at a contact point that isn't known yet would spin the car.
TEST(Driving, LandsStraightFarFromTheOrigin) {
  ProvingGround ground(TestResources(), PlainCar(SuspensionType::QVSFrictionsQVSSuspensions,
                                                 [](QVC_Main& car) { car.qvcVS.steerBooster = true; }));
  // At this distance from the origin even a small turning rate about the wrong point means a large
  // speed, so an error in a contact point shows clearly.
  ground.Car().GetObject().SetPosition({3000, ground.Position().y, 3000});
  ground.Cruise(80, 1);
  ground.steer = 0.3f;
  ground.Drive(0.3f);
  // The kick lifts the car off its wheels while it is steering. Under normal gravity it is back
  // after about 0.6 s, so the 2 s below include the landing.
  ground.Car().vehicleRigidbody->velocity.y += 3;
  float fastestYaw = 0;  // radians/s
  // Keeps the peak, since a spin that has died down by the end would not show in the last value.
  // It is installed after the run-up, which is therefore not judged.
  ground.onStep = [&] {
    fastestYaw = std::max(fastestYaw, std::abs(ground.Car().vehicleRigidbody->angularVelocity.y));
  };
  ground.Drive(2);
  EXPECT_LT(fastestYaw, 1);
}

TEST(Driving, AcceleratesAfterHardBraking) {
  ProvingGround ground(TestResources(), PlainCar());
  ground.pedals = 1;
  ground.DriveUntil([&] { return ground.Speed() > 180; });
  ground.pedals = -1;
  ground.DriveUntil([&] { return ground.Speed() < 100; });
  ground.pedals = 1;
  // The first second after braking is not judged, which leaves time for a change of gear. In the
  // next one the car must gain more than 5, say from 110 to above 115.
  ground.Drive(1);
  const float before = ground.Speed();
  ground.Drive(1);
  EXPECT_GT(ground.Speed(), before + 5);
}

// Builds a car with more torque whose driven wheels are exactly those that don't steer, so that
// they can be made to spin.
ProvingGround::CarFactory RearDriven() {
  return PlainCar(SuspensionType::QVSFrictionsQVSSuspensions, [](QVC_Main& car) {
    car.qvcVS.motorTorque = 450;
    car.qvcVS.tcsDamper = 0.92f;
    for (QVC_WheelSettings& wheel : car.qvcVS.qvcWheelSettings) wheel.isMotorTorque = !wheel.isSteer;
  });
}

/// Spinning wheels run into the limiter. Were they locked by it, the car would stay in first gear for ever.
TEST(Gearbox, ShiftsUpDespiteWheelspin) {
  ProvingGround ground(TestResources(), RearDriven());
  // Changes the material of whatever the first wheel stands on. The wheel needs a contact before
  // the first Drive, or there is no collider to change.
  ground.Car().qvc_wheels[0]->wheelHit.collider->material = "Sand";
  ground.pedals = 1;
  EXPECT_GT(ground.DriveUntil([&] { return ground.Speed() > 100; }, 10), 0);
}

/// Locked wheels pull the revs down, but that is no reason for first gear at 130 km/h.
TEST(Gearbox, KeepsAGearThatFitsUnderTheHandbrake) {
  ProvingGround ground(TestResources(), RearDriven());
  ground.Cruise(150);
  ground.pedals = 0;
  ground.handbrake = 1;
  ground.Drive(1);
  // Checked while the handbrake is still on. The speed taken next is the one to beat after 2 s of
  // throttle, which a badly chosen gear would not manage.
  EXPECT_GE(ground.Car().currentGear, 4);
  const float before = ground.Speed();
  ground.handbrake = 0;
  ground.pedals = 1;
  ground.Drive(2);
  EXPECT_GT(ground.Speed(), before);
}

/// Records a drive with gear changes, slides and boost.
std::vector<float> RecordRoughDrive() {
  ProvingGround ground(TestResources(), PlainCar());
  std::vector<float> track;
  ground.onStep = [&] {
    const Pose& pose = ground.Car().GetObject().GetPose();
    // Eight numbers per step: three for position, four for rotation and the revs.
    for (float value : {pose.position.x, pose.position.y, pose.position.z, pose.rotation.x, pose.rotation.y,
                        pose.rotation.z, pose.rotation.w, ground.Car().engineRPM})
      track.push_back(value);
  };
  // Twenty legs of half a second. The different periods mix the inputs: brakes in legs 6 and 13,
  // handbrake in leg 10, boost in every third, and steering that cycles through -1, -0.5, 0, 0.5
  // and 1.
  for (int i = 0; i < 20; ++i) {
    ground.pedals = i % 7 == 6 ? -1 : 1;
    ground.steer = static_cast<float>(i % 5) / 2 - 1;
    ground.handbrake = i % 11 == 10;
    ground.Car().qvcVS.nosPressed = i % 3 == 0;
    ground.Drive(0.5f);
  }
  return track;
}

TEST(Driving, RepeatsBitForBit) {
  // Compares without tolerance, so state left over from the first run or an uninitialised value
  // would show. A NaN fails as well, because it is unequal to itself.
  EXPECT_EQ(RecordRoughDrive(), RecordRoughDrive());
}

TEST(Boost, EndsWithTheTankUntilTheButtonIsReleased) {
  ProvingGround ground(TestResources(), PlainCar());
  QVC_Main& car = ground.Car();
  car.qvcVS.nosMotorTorque = 100;
  car.qvcVS.nosAmount = 20;
  car.qvcVS.nosRecoverySpeed = 0.5f;
  ground.pedals = 1;
  ground.Drive(3);
  // Counts the steps with active boost. The hook refers to the local counter, so it must be
  // removed before returning.
  const auto boostedSteps = [&](float seconds) {
    int steps = 0;
    ground.onStep = [&] { steps += car.nosActive; };
    ground.Drive(seconds);
    ground.onStep = {};
    return steps;
  };
  car.qvcVS.nosPressed = true;
  // The button is held for longer than the tank lasts. About 100 steps use up 20, or 0.2 a step; a
  // boost that came back while the button was down would push the count higher.
  EXPECT_NEAR(boostedSteps(4), 100, 3);
  EXPECT_EQ(car.nosMotorTorque, 0);
  car.qvcVS.nosPressed = false;
  EXPECT_EQ(boostedSteps(10.1f), 0);
  car.qvcVS.nosPressed = true;
  // Getting the full count again shows that the pause refilled the tank completely.
  EXPECT_NEAR(boostedSteps(3), 100, 3);

  // The race's own button goes on asking when the tank is empty.
  car.qvcVS.nosPressed = false;
  ground.Drive(10.1f);
  int steps = 0;
  for (int i = 0; i < 400; ++i) {
    // The engine is called directly here, without the world moving on, and nosInput is set anew
    // before each call. 400 calls are about four times what the tank lasts.
    car.nosInput = 1;
    car.Engine();
    steps += car.nosActive;
  }
  EXPECT_NEAR(steps, 100, 3);
  EXPECT_GE(car.currentNosConsumption, car.qvcVS.nosAmount);
}

TEST(Trailer, HitchesOnTouchFollowsAndLetsGo) {
  ProvingGround ground(TestResources(), PlainCar());
  QVC_Main& car = ground.Car();
  const auto addPoint = [](QVC_Main& main, float ahead) -> Object& {
    Object& point = main.GetObject().AddChild("Hitch");
    point.SetLocalPosition({0, 0.1f, ahead});
    return point;
  };
  car.tractorAttachmentPoint = addPoint(car, -2.5f);
  // A second car in the same world becomes the trailer.
  QVC_Main& trailer = MakePlainCar(ground.GetWorld());
  trailer.qvcVS.isTrailer = true;
  trailer.trailerAttachmentPoint = addPoint(trailer, 2.5f);
  trailer.GetObject().Add<QVC_Trailer>();
  auto& reach = trailer.GetObject().AddChild("Trigger Collider 1").Add<BoxCollider>();
  reach.trigger = true;
  reach.size = {1.5f, 1, 6};
  // The hitch points are now 0.2 apart: -2.5 on the car and -5.2 + 2.5 = -2.7 on the trailer. The
  // trigger is 6 long, so it extends 3 forward from the trailer's middle to -2.2, just past the
  // car's point.
  trailer.GetObject().SetPosition(ground.Position() - Vec3{0, 0, 5.2f});
  const auto gap = [&] {
    return Distance(car.tractorAttachmentPoint->Position(), trailer.trailerAttachmentPoint->Position());
  };
  ground.Drive(0.5f);
  EXPECT_TRUE(car.jointAttached && trailer.jointAttached);
  ground.pedals = 1;
  ground.Drive(4);
  EXPECT_GT(ground.Speed(), 40);
  ground.steer = 0.3f;
  ground.Drive(2);
  // Less than the 0.2 at the start, so the joint has pulled the points together and holds them in
  // a bend.
  EXPECT_LT(gap(), 0.1f);
  car.DetachTrailer();
  ground.Drive(3);
  // The throttle is still down from before, so a released trailer falls behind.
  EXPECT_GT(gap(), 5);
}

TEST(Driver, IsThrownOutAtALimitedSpeedAndSeatedByAReset) {
  ProvingGround ground(TestResources(), PlainCar());
  QVC_Main& car = ground.Car();
  car.qvc_driver = car.GetObject().AddChild("Driver");
  Object& avatar = car.qvc_driver->AddChild("Figure");
  avatar.SetLocalPosition({-0.4f, 0.3f, 0});
  car.qvc_DriverJoint = avatar;
  // A crash at 40 throws the figure out at 15, while one at 10 is below the limit and keeps its
  // speed. The second round also shows that a reset leaves the car ready for another crash.
  for (const auto& [crash, thrown] : {std::pair{40.0f, 15.0f}, {10, 10}}) {
    // The reset removes this body, so each round adds a new one, and limb must not be read after
    // ResetQVC.
    const Body& limb = avatar.Add<Body>();
    car.vehicleRigidbody->velocity = {0, 0, crash};
    car.DetachDriver();
    EXPECT_FALSE(avatar.Parent());
    EXPECT_EQ(limb.velocity, (Vec3{0, 0, thrown}));
    ground.Drive(0.2f);
    car.ResetQVC();
    EXPECT_EQ(avatar.Parent(), car.qvc_driver.Get());
    EXPECT_EQ(avatar.LocalPosition(), (Vec3{-0.4f, 0.3f, 0}));
    EXPECT_FALSE(avatar.Get<Body>());
  }
}

TEST(Chassis, SwayDoesNotAffectHandling) {
  using F = DriveMetrics;
  const F stiff = F::Measure(TestResources(), PlainCar());
  const F soft = F::Measure(TestResources(), PlainCar(SuspensionType::QVSFrictionsQVSSuspensions, [](QVC_Main& car) {
                              car.qvcVS.qvc_chassisInertiaType = QVC_ChassisInertiaType::ChassisInertiaJoint;
                            }));
  EXPECT_EQ(stiff.sway + stiff.lean, 0);
  // Makes sure that the soft chassis really moves; otherwise the comparison below would prove
  // nothing.
  EXPECT_GT(soft.sway + soft.lean, 0.001f);
  EXPECT_LE(soft.sway, 0.1f);
  EXPECT_LE(soft.lean, 0.5f);
  // One percent is allowed, so a top speed of 200 may differ by 2.
  for (float F::*metric :
       {&F::timeTo100Kph, &F::timeTo200Kph, &F::topSpeed, &F::brakingDistance, &F::grip80, &F::grip140, &F::slalom})
    EXPECT_NEAR(soft.*metric, stiff.*metric, stiff.*metric / 100);
}

/// Without the force cap, bump stops of the default stiffness launch the car at 50 m/s.
TEST(Driving, DoesNotBounceOffStiffBumpStops) {
  const auto hard = [](QVC_Main& car) { car.qvcVS.endOfStrokeVerticalSpring = 10000; };
  const DriveMetrics metrics =
      DriveMetrics::Measure(TestResources(), PlainCar(SuspensionType::QVSFrictionsQVSSuspensions, hard));
  EXPECT_LT(metrics.rebound, 0.5f);
  EXPECT_LT(metrics.restError, 0.01f);
}

TEST(Driving, StaysFiniteWithInvalidSettings) {
  // Each entry spoils one aspect of otherwise working settings.
  const std::function<void(QVC_VehicleSettings&)> kFaults[] = {
      [](QVC_VehicleSettings& settings) { settings.maximumSpeed_kph = 0; },
      [](QVC_VehicleSettings& settings) { settings.maximumRPM = 0; },
      [](QVC_VehicleSettings& settings) { settings.nosMotorTorque = 0; },
      [](QVC_VehicleSettings& settings) { settings.currentWeather = 7; },
      [](QVC_VehicleSettings& settings) { settings.currentWeather = -1; },
      [](QVC_VehicleSettings& settings) { settings.qvcWheelSettings[0].tireType = -1; },
      [](QVC_VehicleSettings& settings) { settings.qvcWheelSettings.resize(2); },
      [](QVC_VehicleSettings& settings) {
        for (QVC_WheelSettings& wheel : settings.qvcWheelSettings) wheel.isMotorTorque = false;
      }};
  // The loop variable has to be a reference, since its offset from kFaults gives the index in the
  // failure message.
  for (const auto& fault : kFaults) {
    ProvingGround ground(TestResources(), PlainCar(SuspensionType::QVSFrictionsQVSSuspensions, [&](QVC_Main& car) {
                           QVC_VehicleSettings& settings = car.qvcVS;
                           // Switches on the features that read the spoiled values. The extra tire
                           // type has a single weather entry, and the fault comes last so that
                           // nothing overwrites it.
                           settings.tireSystem = settings.weatherSystem = settings.useEngineFrictionTorque =
                               settings.nosPressed = true;
                           settings.tireTypes.emplace_back().tireWeathers.resize(1);
                           fault(settings);
                         }));
    ground.pedals = 1;
    ground.Drive(2);
    const QVC_Main& car = ground.Car();
    // The length combines all three coordinates, so one bad coordinate is enough to fail.
    for (float value :
         {ground.Position().Length(), car.engineRPM, car.currentNosConsumption, car.qvcVS.engineTemperature})
      EXPECT_TRUE(std::isfinite(value)) << "fault " << &fault - kFaults;
  }
}

TEST(Driving, IsFrameRateIndependent) {
  struct Sample {
    float steering;
    float fuel;
    float heat;
  };
  // Fuel and heat cover the 5 s of throttle plus the time the steering takes to pass 0.9.
  const auto measure = [](float framesPerSecond) {
    ProvingGround ground(TestResources(), PlainCar());
    const QVC_Main& car = ground.Car();
    const Sample before{0, car.qvcVS.currentFuelAmount, car.qvcVS.engineTemperature};
    ground.frameTime = 1 / framesPerSecond;
    ground.pedals = 1;
    ground.Drive(5);
    ground.steer = 1;
    const float steering = ground.DriveUntil([&] { return car.steerInput > 0.9f; });
    return Sample{steering, before.fuel - car.qvcVS.currentFuelAmount, car.qvcVS.engineTemperature - before.heat};
  };
  const Sample slow = measure(30);
  const Sample fast = measure(120);
  // The tolerance is an eighth of the fast run's value: 0.8 s of steering may differ by 0.1 s.
  for (float Sample::*what : {&Sample::steering, &Sample::fuel, &Sample::heat})
    EXPECT_NEAR(slow.*what, fast.*what, fast.*what / 8);
}

TEST(Driving, RecoversFromDeactivationDuringAReset) {
  ProvingGround ground(TestResources(), PlainCar());
  QVC_Main& car = ground.Car();
  // StartEngine returns early while the engine is running, so the flag is cleared for the reset to
  // start it.
  car.engineRunning = false;
  car.ResetVehicleFromUser();
  EXPECT_TRUE(car.vehicleRigidbody->kinematic && car.engineStarting);
  car.GetObject().SetActive(false);
  // Deactivation has to undo both at once. A leftover engineStarting would make the StartEngine
  // call below return without effect, and a kinematic body would not respond to forces.
  EXPECT_FALSE(car.vehicleRigidbody->kinematic || car.engineStarting);
  car.GetObject().SetActive(true);
  car.StartEngine();
  ground.pedals = 1;
  EXPECT_GT(ground.DriveUntil([&] { return ground.ForwardSpeed() > 1; }, 2), 0);
}

}  // namespace
}  // namespace vehicle_sim
