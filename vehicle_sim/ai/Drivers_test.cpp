#include <gmock/gmock.h>

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/testing/TestCourse.hpp"
#include "vehicle_sim/testing/TestKit.hpp"

namespace vehicle_sim {
namespace {

/// A course with toy cars on it, and the game around it.
class Drivers : public testing::Test, protected RaceGame {
 protected:
  Drivers() {
    Resources& resources = TestKit::Get().resources;
    world.Provide(resources);
    world.Provide(static_cast<RaceGame&>(*this));
    world.AddSystem<engine::Physics>(world, resources.Load<PhysicsRules>("Assets/Physics"));
    paths = &TestCourse{}.Make(world);
  }

  /// On a point of the path, m to its right.
  QVAI_Main& Add(int point, float aside = 0) {
    Object& car = world.Create("Car");
    car.SetActive(false);
    Body& body = car.Add<Body>();
    body.gravity = false;
    auto& hull = car.AddChild("Hull").Add<BoxCollider>();
    hull.centre = {0, 0.8f, 0};
    hull.size = {1.8f, 1, 4.3f};
    car.Add<ToyCar>();
    const Asset<Template> driver = TestKit::Get().resources.Load<Template>("Prefabs/GameSystem/AIDriver");
    QVAI_Main& made = car.Add<QVAI_Main>();
    FieldsOf<QVAI_Main>().Copy(&made, driver->Root().Get<QVAI_Main>());
    for (const auto& part : driver->Root().Children()) world.Copy(*part, &car);
    made.qvaiCore.rayCastPivot = car.Find("RayCastPivot");
    made.qvaiWaypointManager = *paths;
    made.qvaiCore.thisVehicleIndex = cars++;
    QVAICore_VehicleSettings& settings = made.qvaiCore.qvaiVS;
    settings.lapNumber = 100;
    settings.automaticSpeed[0] = {.maxTargetSpeed = 200, .targetSpeedMultiplier = 1};
    settings.maximumPilotSteeringAI = settings.maximumPilotThrottleAI = true;
    const PathPoint& at = paths->qvaiWaypointInstances[0].qvaiWaypointSpeed[static_cast<size_t>(point)].transform;
    car.SetPositionAndRotation(at.position + at.Right() * aside, at.rotation);
    car.SetActive(true);
    world.Frame(0.02f);
    made.Release();
    return made;
  }
  static ToyCar& Toy(QVAI_Main& driver) { return *driver.GetObject().Get<ToyCar>(); }

  void Drive(float seconds, float frame = 0.02f) {
    for (float passed = 0; passed < seconds - frame / 2; passed += frame) world.Frame(frame);
  }

  Controls VehicleControls() const override { return controls; }
  void OnPlayerIncrementalLap() override { ++playerLaps; }
  void OneQVAIFinishRace(QVAI_Main& driver) override { finished.push_back(driver.qvaiCore.thisVehicleIndex); }

  World world{TestKit::Get().types};
  QVAI_WaypointManager* paths;
  int cars = 0;
  Controls controls;
  int playerLaps = 0;
  std::vector<int> finished;
};

// ---- hands on the wheel: the player's and the driver's ----

struct Blend {
  const char* name;
  float help;
  float steer, own;          // the player's, the driver's
  Pedals pedals, ownPedals;  // the same
  float steered;             // what reaches the car, after a while
  Pedals pressed;
};

class Blending : public Drivers, public testing::WithParamInterface<float> {};

TEST_P(Blending, FollowsTheHelp) {
  const Blend cases[] = {
      {"no help", 0, 0.7f, -1, {1, 0, 0}, {0, 1, 0}, 0.7f, {1, 0, 0}},
      {"alone", 1, 0.7f, -1, {1, 0, 0}, {0, 1, 0}, -1, {0, 1, 0}},
      {"hands off", 0.3f, 0, 1, {}, {}, 0, {}},
      {"against the driver", 0.3f, 1, -1, {}, {}, 0.82f, {}},
      {"throttle where the driver brakes", 0.3f, 0, 0, {1, 0, 0}, {0, 1, 0}, 0, {0.82f, 0.00405f, 0}},
  };
  QVAI_Main& driver = Add(20);
  ToyCar& car = Toy(driver);
  driver.SetEnabled(false);  // its own inputs stay as they are set
  QVAICore& core = driver.qvaiCore;
  core.isPlayer = true;
  core.qvaiVS.maximumPilotSteeringAI = core.qvaiVS.maximumPilotThrottleAI = false;
  for (const Blend& one : cases) {
    core.qvaiVS.steeringDrivingLevelHelp = core.qvaiVS.throttleBrakeDrivingLevelHelp = one.help;
    controls = {one.pedals.throttle, one.pedals.brake, std::max(-one.steer, 0.0f), std::max(one.steer, 0.0f), 0, 0};
    for (float passed = 0; passed < 5; passed += GetParam()) {
      core.steeringInput = one.own;
      core.throttleInput = one.ownPedals.throttle;
      core.brakeInput = one.ownPedals.brake;
      world.Frame(GetParam());
    }
    EXPECT_NEAR(car.steer, one.steered, 1e-3f) << one.name;
    EXPECT_NEAR(car.pedals.throttle, one.pressed.throttle, 1e-3f) << one.name;
    EXPECT_NEAR(car.pedals.brake, one.pressed.brake, 1e-4f) << one.name;
  }
}

INSTANTIATE_TEST_SUITE_P(FramesPerSecond, Blending, testing::Values(1 / 30.0f, 1 / 50.0f, 1 / 120.0f));

TEST_F(Drivers, GetPastAStalledEngineOnce) {
  QVAI_Main& driver = Add(20);
  Toy(driver).feel.engineRunning = false;
  Drive(2.9f);
  EXPECT_EQ(Toy(driver).starts, 0);
  Drive(4);
  EXPECT_EQ(Toy(driver).starts, 1);
}

// ---- laps ----

/// Cars that the test moves by hand along the path; m from its first point.
class Laps : public Drivers {
 protected:
  Laps() {
    driver.qvaiCore.isPlayer = true;
    driver.GetObject().Get<Body>()->kinematic = true;
    length = 5 * static_cast<float>(paths->qvaiWaypointInstances[0].qvaiWaypointSpeed.size());
  }
  void Put(float metres, bool backwards) {
    const auto& points = paths->qvaiWaypointInstances[0].qvaiWaypointSpeed;
    const float along = Repeat(metres, length);
    const PathPoint& point = points[static_cast<size_t>(along / 5)].transform;
    driver.GetObject().SetPositionAndRotation(point.position + point.Forward() * std::fmod(along, 5.0f),
                                              backwards ? point.rotation * Quat::Euler(0, 180, 0) : point.rotation);
    Toy(driver).feel.rigidSpeed_kph = 100;
    world.Frame(0.02f);
  }
  void Move(float to) {
    const float step = to > at ? 1.0f : -1.0f;
    while (std::abs(to - at) > 0.5f) Put(at += step, step < 0);
  }

  float at = -15, length = 0;
  QVAI_Main& driver = Add(static_cast<int>(paths->qvaiWaypointInstances[0].qvaiWaypointSpeed.size()) - 3);
};

TEST_F(Laps, CountOnceWhateverHappensAtTheLine) {
  const QVAICore& core = driver.qvaiCore;
  EXPECT_EQ(core.lap, -1);
  Move(20);
  EXPECT_EQ(core.lap, 0);
  struct Case {
    const char* name;
    std::function<void(float line)> wander;
  };
  const Case cases[] = {
      {"straight on", [](float) {}},
      {"wobbles over the line",
       [&](float line) {
         for (float way : {4, -4, 6, -6, 12, -12}) Move(line + way);
       }},
      {"far back over it",
       [&](float line) {
         Move(line + 20);
         Move(line - 150);
         Move(line + 20);
         Move(line - 150);
       }},
      {"reset before it",
       [&](float line) {
         Move(line - 10);
         driver.ResetQVAI(false);
         Drive(0.5f);
       }},
      {"put across it",
       [&](float line) {
         Move(line - 12);
         at = line + 8;
         Put(at, false);
         driver.ResetWaypoint();
       }},
      {"a pause",
       [&](float line) {
         Move(line - 100);
         world.timeScale = 0;
         Drive(10);
         world.timeScale = 1;
       }},
  };
  int laps = 0;
  for (const Case& one : cases) {
    const double start = core.startLapTime;
    one.wander(length * static_cast<float>(++laps));
    Move(length * static_cast<float>(laps) + 40);
    EXPECT_EQ(core.lap, laps) << one.name;
    EXPECT_NEAR(core.lastLapTime, core.startLapTime - start, 1e-3) << one.name;
  }
  EXPECT_EQ(playerLaps, laps + 1);
  EXPECT_LT(core.lapBestTime, core.lastLapTime + 1);
}

TEST_F(Laps, EndTheRaceOnce) {
  QVAICore& core = driver.qvaiCore;
  core.qvaiVS.lapNumber = 2;
  const double start = core.startLapTime;
  Move(2 * length - 20);
  EXPECT_FALSE(core.raceEnded);
  Move(2 * length + 20);
  EXPECT_TRUE(core.raceEnded);
  EXPECT_NEAR(core.totalPassedLapTime, core.timeFinished - start, 1e-3);
  const float time = core.totalPassedLapTime;
  Move(3 * length + 20);
  EXPECT_EQ(core.lap, 2);
  EXPECT_EQ(core.totalPassedLapTime, time);
  EXPECT_THAT(finished, testing::ElementsAre(0));
}

}  // namespace
}  // namespace vehicle_sim
