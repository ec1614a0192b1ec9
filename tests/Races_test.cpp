// The game's own cars and drivers, on its tracks and in the situations that a race brings.
#include <gmock/gmock.h>

#include <numeric>

#include "engine/physics/Collider.hpp"
#include "engine/render/Material.hpp"
#include "engine/ui/elements/Sprite.hpp"
#include "engine/ui/elements/Text.hpp"
#include "tests/Paddock.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"
#include "vehicle_sim/testing/TestCourse.hpp"

namespace tests {
namespace {

using namespace vehicle_sim;  // NOLINT

Paddock& ThePaddock() {
  static Paddock& paddock = *new Paddock;
  return paddock;
}

void HandToPlayer(QVAI_Main& driver, float assist) {
  QVAICore_VehicleSettings& settings = driver.qvaiCore.qvaiVS;
  settings.maximumPilotSteeringAI = settings.maximumPilotThrottleAI = false;
  settings.steeringDrivingLevelHelp = settings.throttleBrakeDrivingLevelHelp = assist;
}

/// Turns a car into an immovable obstacle.
void Park(QVAI_Main& driver, const Pose& pose) {
  driver.GetObject().SetPositionAndRotation(pose.position, pose.rotation);
  driver.GetObject().Get<Body>()->kinematic = true;
  driver.qvaiCore.qvaiVS.autoResetVehicle = false;
  driver.ResetWaypoint();
}

// ---- on the tracks; `./lab race TRACK --seeds 10` does the same at length ----

struct Meeting {
  const char* track;
  int vehicleClass;
};

class OnTrack : public testing::TestWithParam<Meeting> {
 protected:
  static RaceRun Race(int cars, const RaceRun::Options& options) {
    Paddock& paddock = ThePaddock();
    return {paddock.Resources(), paddock.Types(), paddock.Track(std::string("LevelMap_") + GetParam().track),
            paddock.Field(cars, GetParam().vehicleClass, options.seed), options};
  }
};

TEST_P(OnTrack, OneCarLapsEvenlyAtAnyFrameRate) {
  std::vector<float> laps;
  for (const float frames : {30.0f, 120.0f}) {
    RaceRun race = Race(1, {.laps = 3, .frameTime = 1 / frames});
    race.Run();
    const RaceRun::Result& car = race.Results().at(0);
    ASSERT_EQ(car.laps.size(), 3u);
    EXPECT_NEAR(car.time, race.Seconds(), 0.1f);
    EXPECT_LT(car.maxLateralFraction, 1);
    EXPECT_EQ(car.resets + car.wallHits, 0);
    laps.insert(laps.end(), car.laps.begin() + 1, car.laps.end());  // the first begins from the grid
  }
  EXPECT_LT(std::ranges::max(laps) / std::ranges::min(laps), 1.02f);
}

TEST_P(OnTrack, EightCarsRaceCleanly) {
  RaceRun race = Race(8, {.laps = 2});
  while (race.Step()) {
    const std::vector<int>& places = race.Control().listVehiclePosition;
    constexpr int kSlots[] = {0, 1, 2, 3, 4, 5, 6, 7};
    ASSERT_TRUE(places.empty() || std::ranges::is_permutation(places, kSlots));
    ASSERT_TRUE(std::equal(race.Finished().begin(), race.Finished().end(), places.begin()));
  }
  ASSERT_TRUE(race.AllFinished());
  const std::vector<RaceRun::Result>& cars = race.Results();
  const auto sum = [&](int RaceRun::Result::*count) {
    return std::accumulate(cars.begin(), cars.end(), 0, [&](int all, const auto& car) { return all + car.*count; });
  };
  EXPECT_GE(sum(&RaceRun::Result::overtakes), 2);  // after the start, which sorts out most of the grid
  EXPECT_LE(sum(&RaceRun::Result::contacts), 4);   // each counts for both cars
  EXPECT_EQ(sum(&RaceRun::Result::resets), 0);
  EXPECT_LT(std::ranges::max(cars, {}, &RaceRun::Result::longestStop).longestStop, 8);
  const auto [first, last] = std::ranges::minmax(cars, {}, &RaceRun::Result::time);
  EXPECT_GT(last.time - first.time, 4) << "a train";
}

/// `./lab targets field` is the long form.
TEST_P(OnTrack, TheBestOpponentIsAMatchForAGoodPlayerInTheSameCar) {
  Paddock& paddock = ThePaddock();
  const std::vector field(2, paddock.Field(1, GetParam().vehicleClass, 1).at(0));
  RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track(std::string("LevelMap_") + GetParam().track), field,
               {.laps = 1, .player = PlayerBot::FindStyle("clean")});
  race.Run();
  const RaceRun::Result& player = race.Results()[0];
  EXPECT_NEAR(race.Results()[1].time / player.time, 1, 0.04f);
  EXPECT_LE(player.contacts, 1);
}

TEST_P(OnTrack, AllGetRoundAPlayerWhoStandsInTheTightestBend) {
  RaceRun race = Race(5, {.laps = 1});
  while (race.Control().semaphoreActive) race.Step();
  QVAI_Main& player = race.Driver(0);
  const auto& apex = std::ranges::min(player.RaceTrack().qvaiWaypointNavigator, {},
                                      [](const auto& point) { return point.valuesList[0].dotNavigator; });
  Park(player, {apex.valuesList[0].originalPostion, apex.valuesList[0].originalRotation});
  while (race.Finished().size() < 4) ASSERT_TRUE(race.Step() && race.Seconds() < 150);
  EXPECT_EQ(race.Results()[0].contacts, 0);
  for (const RaceRun::Result& car : race.Results()) EXPECT_EQ(car.resets, 0);
}

TEST_P(OnTrack, AllGetRoundACarAcrossTheRoadWithoutAReset) {
  RaceRun race = Race(4, {.laps = 1});
  while (race.Control().semaphoreActive) race.Step();
  const PathPoint& centre = race.Driver(0).RaceTrack().qvaiWaypointSpeed[12].transform;
  Park(race.Driver(0), {centre.position, centre.rotation * Quat::Euler(0, 90, 0)});
  while (race.Seconds() < 25) race.Step();
  for (size_t slot = 1; slot < race.Count(); ++slot) {
    EXPECT_GT(race.Control().listTotalMeter[slot], 150) << slot;
    EXPECT_EQ(race.Results()[slot].resets, 0) << slot;
  }
}

TEST_P(OnTrack, AllGetRoundAPlayerWhoHesitatesOnTheGrid) {
  for (const uint64_t seed : {1u, 2u, 3u, 4u, 5u}) {
    RaceRun race = Race(8, {.seed = seed});
    HandToPlayer(race.Driver(0), 0.3f);
    while (race.Seconds() < 10) race.Step();
    for (size_t slot = 0; slot < race.Count(); ++slot) {
      EXPECT_EQ(race.Control().listTotalMeter[slot] > 0, slot > 0) << "seed " << seed << ", slot " << slot;
      EXPECT_EQ(race.Results()[slot].resets, 0) << "seed " << seed << ", slot " << slot;
    }
    constexpr float kGridLength = 60;  // m; what happens beyond it is ordinary racing
    const Vec3 player = race.Driver(0).GetObject().Position();
    for (const RaceRun::Event& event : race.Events()) {
      if (Distance(event.position, player) > kGridLength) continue;
      EXPECT_LT(event.impactSpeed, 10) << "more than a nudge with seed " << seed;
    }
  }
}

TEST_P(OnTrack, APlayerOutOfBoundsIsBackWhereTheyLeft) {
  struct Case {
    const char* name;
    Vec3 offset;    // m, in the car's frame
    float roll;     // degrees
    Vec3 velocity;  // m/s, in the car's frame
  };
  const Case cases[] = {{"beyond the barrier", {35, 1, 0}, 0, {0, 0, 30}},
                        {"under the ground", {0, -8, 0}, 0, {0, 0, 30}},
                        {"on the roof", {0, 2, 0}, 180, {0, 0, 30}},
                        {"thrown back on the roof", {0, 2, 0}, 180, {0, 0, -20}},
                        {"thrown over the barrier", {0, 1, 0}, 0, {15, 10, 40}}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    RaceRun race = Race(1, {});
    while (race.Seconds() < 4) race.Step();
    QVAI_Main& player = race.Driver(0);
    HandToPlayer(player, 0.3f);
    race.controls.throttle = 1;
    Object& car = player.GetObject();
    float distance = race.Control().GetTotalMeters(player);  // the least since
    car.Get<Body>()->velocity = car.Rotation() * one.velocity;
    car.SetPositionAndRotation(car.GetPose().ToWorld(one.offset), car.Rotation() * Quat::Euler(0, 0, one.roll));
    while (player.qvaiCore.resets == 0) {
      distance = std::min(distance, race.Control().GetTotalMeters(player));
      ASSERT_TRUE(race.Step() && race.Seconds() < 8);
    }
    EXPECT_THAT(race.Control().GetTotalMeters(player) - distance, testing::AllOf(testing::Lt(0), testing::Gt(-20)));
  }
}

TEST_P(OnTrack, BrakingIsFasterThanUsingTheWalls) {
  const auto lapTime = [](const char* style) {
    RaceRun race = Race(1, {.laps = 1, .timeLimit = 130, .player = PlayerBot::FindStyle(style)});
    race.Run();
    return race.Seconds();
  };
  const float clean = lapTime("clean");
  EXPECT_GT(lapTime("nobrake"), clean * 1.03f);
  EXPECT_GT(lapTime("throttle"), clean * 1.2f);
}

TEST_P(OnTrack, ABrushWithAWallCostsASecondOrTwo) {
  const auto lapTime = [](float angle) {
    RaceRun race = Race(1, {.laps = 1, .player = PlayerBot::FindStyle("clean")});
    QVAI_Main& player = race.Driver(0);
    while (player.qvaiCore.rigidSpeed_kph < 100 && race.Step()) continue;
    Object& car = player.GetObject();
    const QVAI_WaypointInstance& track = player.RaceTrack();
    const PathPoint& centre = track.qvaiWaypointSpeed[Locate(track, car.Position()).waypoint].transform;
    if (angle > 0) {
      while (!player.HitsObstacle(car.Position() + Vec3::kUp / 2, centre.Right(), 1.4f))
        car.SetPosition(car.Position() + centre.Right() * 0.05f);
      car.SetRotation(centre.rotation * Quat::Euler(0, angle, 0));
      car.Get<Body>()->velocity = car.Forward() * car.Get<Body>()->velocity.Length();
    }
    race.Run();
    EXPECT_EQ(race.Results()[0].wallHits > 0, angle > 0);
    return race.Seconds();
  };
  const float cost = lapTime(10) - lapTime(0);
  EXPECT_THAT(cost, testing::AllOf(testing::Gt(0.3f), testing::Lt(2.5f)));
}

/// `./lab targets wild --hours 10` is the long form.
TEST_P(OnTrack, AWildPlayerBreaksNothing) {
  RaceRun race = Race(4, {.laps = 2, .timeLimit = 300, .player = PlayerBot::FindStyle("wild")});
  race.Run();
  EXPECT_TRUE(race.OpponentsFinished());
  EXPECT_GT(race.Results()[0].wallHits, 3);
  for (const RaceRun::Result& car : race.Results()) {
    EXPECT_LT(car.longestOutOfBounds, 3);
    EXPECT_LE(car.largestResetGain, 0);
  }
}

INSTANTIATE_TEST_SUITE_P(Races, OnTrack,
                         testing::Values(Meeting{"GreenLands", 1}, Meeting{"Iceland", 5},
                                         Meeting{"OceanCityInnerStreet", 4}, Meeting{"OceanCityExpressWay", 2}),
                         [](const auto& one) { return one.param.track; });

// ---- what a race shows ----

TEST(Races, HaveAllThatTheirSettingsName) {
  Resources& resources = ThePaddock().Resources();
  const QVAI_Resources& kit = *resources.Load<QVAI_Resources>(QVAI_Resources::kPath);
  for (const std::string& path :
       {kit.QVAI_WaypointArrows.at(0), kit.QVAI_WaypointArrows.at(1), kit.QVAI_StartingFlag, kit.QVAI_CoreGrid,
        kit.QVAI_PitstopSignal, kit.QVAI_RankingLine, kit.QVAI_DriverInfoStrip})
    EXPECT_TRUE(resources.Load<Template>(path)) << path;
  for (const std::string& path : {kit.QVAI_WaypointArrowMaterials.at(0), kit.QVAI_WaypointArrowMaterials.at(1),
                                  kit.SemaphoreLightOFF, kit.SemaphoreLightON})
    EXPECT_TRUE(resources.Load<engine::Material>(path)) << path;
  for (const auto* pictures : {&kit.QVAI_WorldFlags, &kit.QVAI_TeamLogos})
    for (const std::string& path : *pictures) EXPECT_TRUE(resources.Load<engine::Sprite>(path)) << path;
}

TEST(Races, ListTheirPlacesWhenAsked) {
  Paddock& paddock = ThePaddock();
  RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track("LevelMap_Iceland"), paddock.Field(3, 1, 1), {});
  QVAI_SceneManager& control = race.Control();
  control.qvai_canvasSceneManager->rankingActive = true;
  const Object& panel = *control.qvai_canvasSceneManager->ranking;
  race.Step();
  EXPECT_TRUE(control.Semaphore2D->IsActive() && !panel.IsActive());
  while (race.Seconds() < 10) race.Step();
  EXPECT_TRUE(!control.Semaphore2D->IsActive() && panel.IsActive());
  ASSERT_EQ(panel.Children().size(), 4u);  // with the header
  const auto text = [&](size_t place, const char* name) {
    return panel.Children()[place]->Find(name)->Get<engine::Text>()->text;
  };
  const auto last = static_cast<size_t>(control.listVehiclePosition[2]);
  EXPECT_EQ(text(3, "PilotName"), control.driverNames[last] + " " + control.driverSurnames[last]);
  EXPECT_EQ(text(1, "Gap"), "LAP 1");
  EXPECT_THAT(text(3, "Gap"), testing::StartsWith("+00:0"));
}

/// A clean player brakes along red arrows, and sees green ones where the throttle may stay open.
TEST(Races, ArrowsTellThePlayerWhenToBrake) {
  Paddock& paddock = ThePaddock();
  for (const records::LevelMapConfig& map : paddock.Tables().Of<records::LevelMapConfig>().List()) {
    RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track(map.prefabname()), paddock.Field(1, 3, 1),
                 {.laps = 1, .player = PlayerBot::FindStyle("clean")});
    const QVAI_Main& driver = race.Driver(0);
    QVC_Main& car = *driver.GetObject().Get<QVC_Main>();
    car.activeQVSCamera = race.GetWorld().Create("Camera");  // arrows show only to a player who looks ahead
    struct Moment {
      bool isBraking;
      bool isRed;  ///< most of the arrows in plain sight
    };
    std::vector<Moment> moments;
    while (race.Step()) {
      if (race.Control().semaphoreActive) continue;
      constexpr float kPlainSight = 0.16f;  // the nearer half, up to 65 m
      int red = 0;
      int all = 0;
      for (const auto& point : driver.RaceTrack().qvaiWaypointNavigator) {
        const QVAICore_WPNavigatorValue& arrow = point.valuesList[0];
        if (!arrow.isArrowVisible || arrow.arrowColor.a < kPlainSight) continue;
        ++all;
        red += arrow.arrowColor.r > arrow.arrowColor.g;
      }
      moments.push_back({car.brakeInput > 0.8f, 2 * red > all});
    }
    constexpr size_t kSecond = 50;
    int braking = 0;
    int redWhileBraking = 0;
    int free = 0;  // of any need to brake soon
    int redWhileFree = 0;
    for (size_t i = 0; i + 2 * kSecond < moments.size(); ++i) {
      const auto brakes = [](const Moment& moment) { return moment.isBraking; };
      if (moments[i].isBraking) {
        ++braking;
        redWhileBraking += moments[i].isRed;
      } else if (std::none_of(&moments[i], &moments[i + 2 * kSecond], brakes)) {
        ++free;
        redWhileFree += moments[i].isRed;
      }
    }
    EXPECT_GT(redWhileBraking, 0.6f * static_cast<float>(braking)) << map.prefabname();
    EXPECT_LT(redWhileFree, 0.05f * static_cast<float>(free)) << map.prefabname();
  }
}

// ---- situations, on a long straight that runs east from the origin: its right is south ----

class Situations : public testing::TestWithParam<const char*> {
 protected:
  /// Up to the moment when the lights go out.
  void Begin(int cars, float frame = 0.02f) {
    const TestCourse course{{{{-1200, 0}, 60}, {{1200, 0}, 60}, {{1200, 200}, 60}, {{-1200, 200}, 60}}};
    Paddock& paddock = ThePaddock();
    race.emplace(
        paddock.Resources(), paddock.Types(), [&](World& world) { course.Make(world); },
        paddock.Field(cars, 0, 1, GetParam()), RaceRun::Options{.frameTime = frame});
    while (race->Control().semaphoreActive) race->Step();
  }
  void Drive(float seconds) {
    for (const float end = race->Seconds() + seconds; race->Seconds() < end;) race->Step();
  }
  Object& Car(size_t slot) { return race->Driver(slot).GetObject(); }
  QVAICore& Core(size_t slot) { return race->Driver(slot).qvaiCore; }
  void Put(size_t slot, float along, float aside, float turn = 0) {
    Car(slot).SetPositionAndRotation({along, Car(slot).Position().y, -aside}, Quat::Euler(0, 90 + turn, 0));
    race->Driver(slot).ResetWaypoint();
  }
  void AddWall(float from, float to, float aside) {
    Object& wall = race->GetWorld().Create("Wall");
    wall.layer = 12;
    wall.SetPosition({(from + to) / 2, 1, -aside});
    auto& box = wall.Add<BoxCollider>();
    box.size = {to - from, 2, 0.5f};
    box.Changed();
  }

  std::optional<RaceRun> race;
};

TEST_P(Situations, GetsPastOnTheFreeSide) {
  struct Case {
    const char* name;
    float aside, turn, kph;  // of the other car
    float wall;              // m aside; 0: none
    float side;              // on which it must pass; 0: either
  };
  const Case cases[] = {
      {"parked in the lane", 0, 0, 0, 0, 0},
      {"parked a little to the right", 1, 0, 0, 0, -1},
      {"parked across the road", -1, 80, 0, 0, 1},
      {"parked, a wall on the left", 0.5f, 0, 0, -2.6f, 1},
      {"parked, a wall on the right", -0.5f, 0, 0, 2.6f, -1},
      {"slower", 0, 0, 70, 0, 0},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    Begin(2);
    Put(1, one.kph > 0 ? 100 : 400, one.aside, one.turn);
    if (one.kph == 0) HandToPlayer(race->Driver(1), 0);
    Car(1).Get<Body>()->kinematic = one.kph == 0;
    Core(1).qvaiVS.isSpeedLimit = true;
    Core(1).qvaiVS.maximumSpeedLimit_kph = one.kph;
    if (one.wall != 0) AddWall(300, 450, one.wall);
    while (Car(0).Position().x < Car(1).Position().x) ASSERT_TRUE(race->Step() && race->Seconds() < 25);
    EXPECT_GE((Car(1).Position().z - Car(0).Position().z) * one.side, 0);
    EXPECT_GT(Core(0).rigidSpeed_kph, 90) << "the road is free, so it needn't crawl";
    Drive(3);
    EXPECT_EQ(race->Results()[0].contacts + race->Results()[0].wallHits + race->Results()[0].resets, 0);
    EXPECT_LT(race->Results()[0].maxLateralFraction, 1);
  }
}

TEST_P(Situations, FollowsWhereThereIsNoWayBy) {
  Begin(2);
  for (const float side : {-2.6f, 2.6f}) AddWall(150, 1100, side);
  Put(1, 200, 0);
  Core(1).qvaiVS.isSpeedLimit = true;
  Core(1).qvaiVS.maximumSpeedLimit_kph = 70;
  Drive(30);
  EXPECT_THAT(Car(1).Position().x - Car(0).Position().x, testing::AllOf(testing::Gt(5), testing::Lt(20)));
  EXPECT_NEAR(Core(0).rigidSpeed_kph, 70, 8);
  EXPECT_EQ(race->Results()[0].contacts + race->Results()[0].wallHits, 0);
}

TEST_P(Situations, ThinksOnWhileItRollsBackwardsBehindACarThatDrivesOff) {
  Begin(2);
  Drive(0.5f);
  Put(0, 400, 0);
  Put(1, 406, 0);
  Car(0).Get<Racecraft>()->patience = 0;
  Car(0).Get<Body>()->velocity = -5 * Car(0).Forward();
  Drive(5);
  EXPECT_GT(Car(0).Position().x, 400);
}

TEST_P(Situations, CoversTheInsideOnlyWhenChased) {
  for (const bool isChased : {true, false}) {
    Begin(2);
    Put(0, 800, 0);
    Put(1, isChased ? 786 : 500, 0);
    for (const size_t slot : {0, 1}) {
      Car(slot).Get<Racecraft>()->defendChance = 1;
      Car(slot).Get<Racecraft>()->pullOutTime = 0;  // nobody attacks
      Car(slot).Get<Racecraft>()->tailDistance = -100;
      Core(slot).qvaiVS.opponentAILevel = Core(slot).qvaiVS.playerAILevel = 0.85f;
      Core(slot).qvaiVS.randomizeSpeedBehaviorActive = false;
      Core(slot).qvaiVS.automaticSpeed[0].maxTargetSpeed = slot == 0 ? 110 : 122;
    }
    while (Car(0).Position().x < 1120) ASSERT_TRUE(race->Step());
    EXPECT_EQ(Car(0).Position().z > 1, isChased) << Car(0).Position().z << " m left before a left-hand bend";
  }
}

TEST_P(Situations, RespawnsBeyondACarThatBlocksTheWholeRoad) {
  Begin(2);
  for (const float side : {-3.2f, 3.2f}) AddWall(20, 300, side);
  Put(1, 100, 0, 90);
  Park(race->Driver(1), Car(1).GetPose());
  while (Car(0).Position().x < 150) ASSERT_TRUE(race->Step() && race->Seconds() < 45);
  EXPECT_EQ(race->Results()[0].resets, 2);
}

TEST_P(Situations, RecoversFromASpin) {
  struct Case {
    const char* name;
    float aside, turn, wall;
  };
  const Case cases[] = {
      {"across the road", 0, 90, 0}, {"the wrong way round", 2, 180, 0}, {"nose to a wall", 3, 90, 6.5f}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    Begin(1);
    if (one.wall != 0) AddWall(100, 300, one.wall);
    Put(0, 200, one.aside, one.turn);
    while (Core(0).dotDirection < 0.95f || Core(0).rigidSpeed_kph < 60)
      ASSERT_TRUE(race->Step() && race->Seconds() < 12);
    EXPECT_EQ(race->Results()[0].resets, 0);
  }
}

TEST_P(Situations, HelpTakesItsShareOfFullLockAtAnyFrameRate) {
  const auto turned = [&](float help, float frames) {  // degrees to the right, in a second and a half from 100 km/h
    Begin(1, 1 / frames);
    Core(0).qvaiVS.isSpeedLimit = true;
    Core(0).qvaiVS.maximumSpeedLimit_kph = 100;
    Drive(12);
    HandToPlayer(race->Driver(0), help);
    race->controls = {.throttle = 0.3f, .right = 1};
    Drive(1.5f);
    return SignedAngle(Vec3::kRight, Car(0).Forward(), Vec3::kUp);
  };
  // At its most the driver steers fully against the player.
  for (const auto& [help, steering] : {std::pair{0.0f, 1.0f}, {0.3f, 0.82f}, {1.0f, 0.0f}}) {
    SCOPED_TRACE(help);
    const float smooth = turned(help, 120);
    EXPECT_NEAR(Car(0).Get<QVC_Main>()->steerInput, steering, 0.03f);
    EXPECT_EQ(smooth > 20, help < 1);
    EXPECT_NEAR(turned(help, 30), smooth, 1 + smooth * 0.04f);
  }
}

TEST_P(Situations, CarsStartWithTheTorqueOfTheirTablesAndRole) {
  Begin(2);
  const float table = ThePaddock().Field(1, 0, 1, GetParam()).at(0).values->motorTorque;
  EXPECT_NEAR(Car(1).Get<QVC_Main>()->motorTorque / table, 1.05f, 0.01f) << "a lone opponent is the best one";
}

INSTANTIATE_TEST_SUITE_P(Races, Situations, testing::Values("Lowen_Finch", "Calvessa_Vela"),
                         [](const auto& one) { return one.param; });

}  // namespace
}  // namespace tests
