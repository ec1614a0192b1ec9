/*
 * Tests the AI driver end to end in a small world, with a ToyCar standing in for the simulated
 * vehicle and recording what the driver asks of it. Tests add drivers at a waypoint, set the
 * player's controls or the car's state, let time pass with Drive, and then read the driver's core
 * or the toy. The sensor tests skip the ray casts and feed in hits of their own. The Laps tests
 * don't let the car drive at all but move it along the path metre by metre, which makes distance
 * and time exact.
 */
#include "vehicle_sim/testing/Drivers.hpp"

#include "vehicle_sim/ai/TrackRecovery.hpp"
#include "vehicle_sim/ai/WheelieControl.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {
namespace {

// ---- blending player and AI input ----

struct Blend {
  const char* name;
  // 0 leaves the car to the player and 1 to the AI.
  float help;
  float playerSteer;
  float aiSteer;
  Pedals playerPedals;
  Pedals aiPedals;
  float expectedSteer;  // once the blend has settled
  Pedals expectedPedals;
};

// The parameter is the frame time in seconds. Results must agree across its values, which fails
// for any smoothing or timer that counts frames instead of time.
class AtAnyFrameRate : public Drivers, public testing::WithParamInterface<float> {};

TEST_P(AtAnyFrameRate, BlendFollowsTheAssistLevel) {
  const Blend cases[] = {
      {"no assist", 0, 0.7f, -1, {1, 0, 0}, {0, 1, 0}, 0.7f, {1, 0, 0}},
      {"autopilot", 1, 0.7f, -1, {1, 0, 0}, {0, 1, 0}, -1, {0, 1, 0}},
      {"no player input", 0.3f, 0, 1, {}, {}, 0, {}},
      {"steering against the AI", 0.3f, 1, -1, {}, {}, 0.82f, {}},
      {"throttle while the AI brakes", 0.3f, 0, 0, {1, 0, 0}, {0, 1, 0}, 0, {0.82f, 0.00405f, 0}},
  };
  QVAI_Main& driver = Add(20);
  ToyCar& car = Toy(driver);
  driver.SetEnabled(false);  // so that it doesn't overwrite the inputs set below
  QVAICore& core = driver.qvaiCore;
  core.isPlayer = true;
  // With these flags on, the AI would take over steering and throttle whatever the help level.
  core.qvaiVS.maximumPilotSteeringAI = core.qvaiVS.maximumPilotThrottleAI = false;
  for (const Blend& one : cases) {
    core.qvaiVS.steeringDrivingLevelHelp = core.qvaiVS.throttleBrakeDrivingLevelHelp = one.help;
    // The signed steering is split into two one-sided controls: -0.5 would become 0.5 and 0, 0.7
    // becomes 0 and 0.7.
    controls = {one.playerPedals.throttle,
                one.playerPedals.brake,
                std::max(-one.playerSteer, 0.0f),
                std::max(one.playerSteer, 0.0f),
                0,
                0};
    // Five seconds let the smoothing settle. The AI's inputs are written again before each frame,
    // so that every blend starts from the same values whatever the last frame left in them.
    for (float passed = 0; passed < 5; passed += GetParam()) {
      core.steeringInput = one.aiSteer;
      core.throttleInput = one.aiPedals.throttle;
      core.brakeInput = one.aiPedals.brake;
      world.Frame(GetParam());
    }
    EXPECT_NEAR(car.steer, one.expectedSteer, 1e-3f) << one.name;
    EXPECT_NEAR(car.pedals.throttle, one.expectedPedals.throttle, 1e-3f) << one.name;
    EXPECT_NEAR(car.pedals.brake, one.expectedPedals.brake, 1e-4f) << one.name;
  }
}

TEST_P(AtAnyFrameRate, AssistFadesInAtTheSameRate) {
  QVAICore& core = Add(20).qvaiCore;
  core.isPlayer = true;
  core.qvaiVS.maximumPilotSteeringAI = false;
  controls.right = 1;
  Drive(0.4f, GetParam());
  // 0.4 s are 20 steps of 0.02 s, each of which leaves 95% of the remaining distance to 1, so the
  // level should be about 0.64 at every frame rate.
  EXPECT_NEAR(core.paramSteeringHelperLevel, 1 - std::pow(0.95f, 20.0f), 0.01f);
}

// The two stretches bracket the delay: no reset after 1.4 s, exactly one after 1.6 s.
TEST_P(AtAnyFrameRate, AStuckCarResetsAfterTheSameDelay) {
  QVAI_Main& driver = Add(20);
  Toy(driver).state.driverLost = true;
  Drive(1.4f, GetParam());
  EXPECT_EQ(driver.qvaiCore.resets, 0);
  Drive(0.2f, GetParam());
  EXPECT_EQ(driver.qvaiCore.resets, 1);
}

INSTANTIATE_TEST_SUITE_P(FramesPerSecond, AtAnyFrameRate, testing::Values(1 / 30.0f, 1 / 50.0f, 1 / 120.0f));

TEST_F(Drivers, ReleaseTheBoostWhenTheAutopilotTakesOver) {
  QVAI_Main& driver = Add(20);
  driver.qvaiCore.isPlayer = true;
  driver.qvaiCore.qvaiVS.maximumPilotThrottleAI = false;
  controls.boost = 1;
  Drive(0.1f);
  // Makes sure that the boost was on, as the final 0 would otherwise prove nothing.
  ASSERT_EQ(Toy(driver).boost, 1);
  driver.qvaiCore.qvaiVS.maximumPilotThrottleAI = true;
  Drive(0.1f);
  EXPECT_EQ(Toy(driver).boost, 0);
}

TEST_F(Drivers, DriveOnWhenTheirTrailerIsDestroyed) {
  QVAI_Main& driver = Add(20);
  Object& trailer = world.Create("Trailer");
  Toy(driver).trailer = trailer;
  Drive(0.1f);
  // The sensors are children of the trailer, so the driver has to carry on without them as well
  // once it is destroyed.
  ASSERT_EQ(trailer.Children().size(), 2u);  // the rear sensors
  world.Destroy(trailer, true);
  Drive(2);
  EXPECT_GT(driver.qvaiCore.rigidSpeed_kph, 10);
}

TEST_F(Drivers, LeaveTheCarToThePlayerWhileAPathIsSetUp) {
  paths->activeManualPathWaypointSetup = true;
  QVAI_Main& driver = Add(20);
  // The paths are emptied only after the driver has been added, so the reset is what has to cope
  // with having no waypoints.
  paths->qvaiWaypointInstances.clear();
  driver.ResetQVAI(false);
  Drive(1);
  EXPECT_TRUE(driver.EnableDefaultController());
  EXPECT_FALSE(driver.IsHeldAtStart());
  EXPECT_EQ(Toy(driver).pedals.throttle, 0);
}

/// An AI driver takes the nearest place with room, and so does a player when no place is better.
TEST_F(Drivers, ResetAPlayerBehindTheCarThatIsComing) {
  // The rival starts ten waypoints, or 50 m, behind. The result is read from the waypoint indices
  // after the reset. The driver isn't put back between the cases, so each reset starts from where
  // the last one left it.
  QVAI_Main& driver = Add(60);
  QVAICore& rival = Add(50).qvaiCore;
  const auto isPutAhead = [&](float rivalSpeed_kph) {
    rival.rigidSpeed_kph = rivalSpeed_kph;
    driver.ResetQVAI(false);
    return driver.qvaiCore.waypointRaceIndex > rival.waypointRaceIndex;
  };
  EXPECT_TRUE(isPutAhead(150));
  driver.qvaiCore.isPlayer = true;
  driver.qvaiCore.qvaiVS.maximumPilotThrottleAI = false;
  // At 150 km/h the rival would soon be upon a player placed ahead of it, so the player goes
  // behind.
  EXPECT_FALSE(isPutAhead(150));
  EXPECT_TRUE(isPutAhead(50));
  // At this absurd speed no place is clear of the rival, and the player gets the same one as an AI
  // driver.
  EXPECT_TRUE(isPutAhead(1e5f));
}

TEST(Wheelie, CutsTheThrottleOfATwoWheelerOnly) {
  const auto throttleLeft = [](int wheels, int grounded) {
    QVAICore core;
    core.fixed_time_dt = 1;
    core.navigatorThrottleInput = 1;
    // The vector rises by 0.2 for every 0.98 forwards, a nose lifted by about 11.5 degrees. With a
    // time step of 1, a single call gives a cut large enough to check.
    AI_TwoWheels_TractionControl(core, {.numWheelGrounded = grounded, .minNumWheels = wheels}, {0, 0.2f, 0.98f});
    return core.navigatorThrottleInput;
  };
  EXPECT_FLOAT_EQ(throttleLeft(2, 1), 0.75f);
  // Neither a two-wheeler with both wheels down nor a four-wheeler on one wheel is doing a
  // wheelie, so both keep full throttle.
  EXPECT_EQ(throttleLeft(2, 2), 1);
  EXPECT_EQ(throttleLeft(4, 1), 1);
}

TEST_F(Drivers, RestartAStalledEngineOnce) {
  QVAI_Main& driver = Add(20);
  Toy(driver).state.engineRunning = false;
  Drive(2.9f);
  EXPECT_EQ(Toy(driver).starts, 0);
  // Long enough to catch repeated attempts: a start every 3 s would have counted two by 6.9 s.
  Drive(4);
  EXPECT_EQ(Toy(driver).starts, 1);
}

TEST_F(Drivers, DontStepTheCarWhenAIControlIsOff) {
  QVAI_Main& driver = Add(20);
  Drive(1);
  driver.qvaiCore.qvaiVS.activeAIControl = false;
  // The toy moves only when the driver runs its physics step, so an unchanged speed shows that the
  // step was left out. The check against 0 rules out a car that never got going.
  const float speed = Toy(driver).state.rigidSpeed_kph;
  Drive(1);
  EXPECT_GT(speed, 0);
  EXPECT_EQ(Toy(driver).state.rigidSpeed_kph, speed);
}

// ---- sensors ----

TEST_F(Drivers, OffRoadSensorsPointDownInBothDrivingDirections) {
  QVAICore& core = Add(20).qvaiCore;
  QVAICore_VehicleRay& pair = core.qvaiVS.vehicleRay[static_cast<size_t>(RayIndex::OffRoad)];
  pair.dipendenceFromDirection = true;
  // Reversing must flip only the z component. Turning the whole ray round would flip y too and
  // point the sensor at the sky.
  for (const int direction : {1, -1}) {
    core.direction = direction;
    std::array<engine::Ray, 2> rays;
    pair.RunArrayRay(core, {{1.2f, 0, 0}, {}}, rays);  // the left one starts at x = 0
    EXPECT_EQ(rays[0].from.x, 0);
    EXPECT_NEAR(rays[1].from.x, 2.4f, 1e-5f);
    EXPECT_NEAR(rays[0].direction.y, -std::sin(35 * kDegrees), 1e-4f);
    EXPECT_NEAR(rays[0].direction.z, std::cos(35 * kDegrees) * static_cast<float>(direction), 1e-4f);
  }
}

TEST_F(Drivers, SensorsWeightHitsByKindAndDistance) {
  struct Case {
    const char* name;
    const char* object;
    int layer;
    float distance;       // m
    float lateralOffset;  // m
    float steering;       // of the right sensor
    bool keepsDistance;
  };
  constexpr int kObstacle = 12;
  constexpr int kTrigger = 15;
  // The wall's weight falls off linearly over the 20 m range: -4 in contact, -4 * (1 - 10 / 20) =
  // -2 at 10 m. Negative steering is to the left, away from what the right sensor sees. The wall 8
  // m off the path is beyond the 4 m limit set below and counts for nothing.
  const Case cases[] = {
      {"wall in contact", "Wall", kObstacle, 0, 0, -4, true},
      {"wall at half range", "Wall", kObstacle, 10, 0, -2, true},
      {"wall off the path", "Wall", kObstacle, 10, 8, 0, false},
      {"car", "Trigger Collider 1", kTrigger, 10, 0, -2, true},
      {"car's secondary trigger", "Trigger Collider 2", kTrigger, 10, 0, -3, true},
      {"the road", "Road", 8, 10, 0, 0, false},
  };
  const auto layers = TestKit::Get().resources.Load<QVAICore_LayerManager>(QVAICore_LayerManager::kPath);
  QVAI_Main& driver = Add(5);
  QVAICore& core = driver.qvaiCore;
  // 30 m/s is 108 km/h; velocity and speed are separate fields and have to be set to match.
  core.velocity = {30, 0, 0};
  core.rigidSpeed_kph = 108;
  core.waypointRaceIndex = 5;
  core.raycastInputSteerObstacleAmount = core.raycastInputSteerVehicleAmount = 1;
  core.qvaiVS.safetyDistanceLateralActive = true;
  core.qvaiVS.safetyDistanceObstacleLateral = core.qvaiVS.safetyDistanceVehicleLateral = 20;
  QVAICore_VehicleRay pair;
  pair.affectsSteering = pair.activeOnlyOnPathObstacleSteering = true;
  pair.steeringVariationOnObstacle = pair.steeringVariationOnVehicle = pair.distExpSteering = 1;
  pair.finalLengthOnObstacle = pair.finalLengthOnVehicle = 20;
  pair.distanceFromWaypointObstacleSteering = 4;
  for (const Case& one : cases) {
    Object& seen = world.Create(one.object);
    seen.layer = one.layer;
    // The left sensor sees nothing. The car heads along +x, so its right is -z, which is why the
    // lateral offset is subtracted.
    const std::array<RayHit, 2> hits{
        RayHit{},
        {&seen.Add<BoxCollider>(), core.position + Vec3{one.distance, 0, -one.lateralOffset}, {}, one.distance}};
    pair.RunRay(core, driver.Path().qvaiWaypointNavigator, hits, *layers);
    const RayParameters::Reading& right = pair.sides[1].reading;
    EXPECT_NEAR(right.inputSteeringObstacle + right.inputSteeringVehicle, one.steering, 1e-4f) << one.name;
    EXPECT_EQ(right.safetyDistanceSteeringInput < 0, one.keepsDistance) << one.name;
  }
}

// ---- laps ----

/// A car that the test teleports along the path. Distances are in m from the first waypoint.
class Laps : public Drivers {
 protected:
  // The driver is added by its member initialiser before this body runs, three waypoints or 15 m
  // before the line, which matches the initial value of at. The body is kinematic so that physics
  // doesn't move it between two placements.
  Laps() {
    driver.qvaiCore.isPlayer = true;
    driver.GetObject().Get<Body>()->kinematic = true;
    length = 5 * static_cast<float>(paths->qvaiWaypointInstances[0].qvaiWaypointSpeed.size());
  }
  // Waypoints are 5 m apart: 23 m is waypoint 4 plus 3 m along its forward axis. Repeat wraps the
  // distance, so -15 lies 15 m before the end of the loop. Each call also runs one frame of 0.02
  // s.
  void Put(float meters, bool backwards) {
    const auto& points = paths->qvaiWaypointInstances[0].qvaiWaypointSpeed;
    const float along = Repeat(meters, length);
    const PathPoint& point = points[static_cast<size_t>(along / 5)].transform;
    driver.GetObject().SetPositionAndRotation(point.position + point.Forward() * std::fmod(along, 5.0f),
                                              backwards ? point.rotation * Quat::Euler(0, 180, 0) : point.rotation);
    Toy(driver).state.rigidSpeed_kph = 100;
    world.Frame(0.02f);
  }
  // Goes in steps of 1 m, so that no waypoint is skipped, and faces the way it moves. At 0.02 s
  // per step, 50 m take one second. It stops within half a metre of the target.
  void Move(float to) {
    const float step = to > at ? 1.0f : -1.0f;
    while (std::abs(to - at) > 0.5f) {
      at += step;
      Put(at, step < 0);
    }
  }

  float at = -15;
  float length = 0;
  QVAI_Main& driver = Add(static_cast<int>(paths->qvaiWaypointInstances[0].qvaiWaypointSpeed.size()) - 3);
};

TEST_F(Laps, CountOnceWhateverHappensAtTheLine) {
  const QVAICore& core = driver.qvaiCore;
  // The grid is before the line, so the lap number starts at -1 and the first crossing opens lap
  // 0.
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
      {"reverses far back over the line",
       [&](float line) {
         Move(line + 20);
         Move(line - 150);
         Move(line + 20);
         Move(line - 150);
       }},
      {"reset before the line",
       [&](float line) {
         Move(line - 10);
         driver.ResetQVAI(false);
         Drive(0.5f);
       }},
      {"teleported across the line",
       [&](float line) {
         Move(line - 12);
         // Setting at by hand jumps 20 m without the frames in between. ResetWaypoint then has the
         // driver find its place again, and the crossing must still count.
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
    // The counter goes up before the case runs, so line is the distance at which this lap ends.
    // Whatever the case does there, the Move after it finishes 40 m past the line.
    one.wander(length * static_cast<float>(++laps));
    Move(length * static_cast<float>(laps) + 40);
    EXPECT_EQ(core.lap, laps) << one.name;
    EXPECT_NEAR(core.lastLapTime, core.startLapTime - start, 1e-3) << one.name;
  }
  // One more than the laps, for the first crossing that opened lap 0: six cases give seven.
  EXPECT_EQ(playerLaps, laps + 1);
  EXPECT_LT(core.lapBestTime, core.lastLapTime + 1);
}

TEST_F(Laps, GainNothingByAResetOffTheWheels) {
  driver.GetObject().Add<TrackRecovery>();
  Move(100);
  // Two of four wheels on the ground count as off the wheels. The 15 m covered like this must not
  // be kept, so the reset has to go back to before 100 m, where the car last stood properly.
  Toy(driver).state.numWheelGrounded = 2;  // the others hang over another car
  Move(115);
  driver.ResetQVAI(false);
  EXPECT_LT(Locate(driver.RaceTrack(), driver.GetObject().Position()).distance, 100);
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
  // Another full lap after the finish must change neither lap number nor total time. The list of
  // finishers has to hold a single entry, so ending the race twice would fail.
  Move(3 * length + 20);
  EXPECT_EQ(core.lap, 2);
  EXPECT_EQ(core.totalPassedLapTime, time);
  EXPECT_THAT(finished, testing::ElementsAre(0));
}

TEST_F(Laps, TheFirstCornerAfterTheFinishIsTakenAsAnyOther) {
  const QVAICore& core = driver.qvaiCore;
  driver.qvaiCore.qvaiVS.lapNumber = 1;
  Move(length + 20);
  ASSERT_TRUE(core.smoothTargetSpeed);
  // Starts at 0 and keeps the maximum, so one step with a smoothed speed above the target is
  // enough to fail.
  float excess = 0;
  for (float way = 20; way < 200; ++way) {
    Move(length + way);
    excess = std::max(excess, core.finalTargetSpeed - core.targetSpeed);
  }
  EXPECT_EQ(excess, 0);
}

TEST_F(Laps, DistanceIsContinuousAtTheLine) {
  const QVAI_SceneManager& control = world.Create("Race control").Add<QVAI_SceneManager>();
  driver.qvaiCore.qvaiVS.lapNumber = 1;
  // The race ends after one lap, so the last position lies a whole lap beyond the finish. The
  // second takes the car back over the line, where the distance must turn negative instead of
  // jumping by a lap.
  for (const float position :
       {40.0f, -60.0f, 40.0f, length + 40, 2 * length + 40}) {  // backwards, and after the finish
    Move(position);
    EXPECT_NEAR(control.GetTotalMeters(driver), position, 3);
  }
}

// ---- HUD ----

TEST_F(Laps, ArrowsShowOnlyAheadOfTheCar) {
  const auto& points = paths->qvaiWaypointInstances[0].qvaiWaypointNavigator;
  const auto shown = [&] {
    return std::ranges::count_if(points, [](const auto& point) { return point.valuesList[0].isArrowVisible; });
  };
  Toy(driver).isFollowedByCamera = true;
  Move(100);
  // The arrows run from the current waypoint to the 25th after it, 125 m ahead, and fade from an
  // alpha of 0.33 to 0.
  EXPECT_EQ(shown(), 26);
  const auto first = static_cast<size_t>(driver.GetWaypointIndex());
  EXPECT_FLOAT_EQ(points[first].valuesList[0].arrowColor.a, 0.33f);
  EXPECT_FLOAT_EQ(points[first + 25].valuesList[0].arrowColor.a, 0);
  at = 500;
  Put(at, false);
  driver.ResetWaypoint();
  Move(510);
  // After the jump the count is 26 again, so the arrows around the old place must have been
  // hidden.
  EXPECT_EQ(shown(), 26);
  driver.qvaiCore.qvaiVS.showHelpArrows = false;
  Move(520);
  EXPECT_EQ(shown(), 0);
}

TEST_F(Laps, WrongWayWarningAppearsAfterASecond) {
  Object& panel = world.Create("Wrong way");
  driver.qvaiCore.wrongWayPanel = panel;
  Move(120);
  // 45 steps of 0.02 s. The next 15 bring the time in the wrong direction to 1.2 s, past the
  // second, and two steps forwards are enough to hide the panel.
  Move(75);  // 0.9 s
  EXPECT_FALSE(panel.IsActive());
  Move(60);
  EXPECT_TRUE(panel.IsActive());
  Move(62);
  EXPECT_FALSE(panel.IsActive());
}

}  // namespace
}  // namespace vehicle_sim
