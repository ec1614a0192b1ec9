/*
 * Runs races on a test course and checks what race control makes of them: grid order, driver
 * strength, lights, ranking, standings, cameras and rules. The fixture is itself the RaceGame
 * service, so the calls that announce the lights end up in its lights, lit and started members.
 * Its tests fill vehicleList with Add, then call Start, which spawns the cars and activates them;
 * after that they may step world.Frame or write a driver's state directly. Component types defined
 * here are registered with TestKit before an object adds them.
 */
#include <gmock/gmock.h>

#include <set>

#include "vehicle_sim/testing/PlainCar.hpp"
#include "vehicle_sim/testing/TestCourse.hpp"
#include "vehicle_sim/testing/TestKit.hpp"

namespace vehicle_sim {
namespace {

using testing::ElementsAre;

// Remembers only whether it was last switched on, so that the fixture can count the lit lamps at
// each change of the lights.
struct Lamp : Component, VehicleLamp {
  FIELDS(Lamp)
  Color OwnColor(int) const override { return {}; }
  void SetEmission(int, bool on) override { isLit = on; }
  void SetColors(int, const Color&, const Color&) override {}
  bool isLit = false;
};

/// Race control on a test course, with stationary cars.
class RaceControl : public testing::Test, protected RaceGame {
 protected:
  RaceControl() {
    Resources& resources = TestKit::Get().resources;
    world.Provide(resources);
    // Registered under the interface type, because race control looks the service up as RaceGame
    // and not as this fixture.
    world.Provide(static_cast<RaceGame&>(*this));
    world.AddSystem<engine::Physics>(world, nullptr);
    paths = &TestCourse{}.Make(world);
    control = &world.Create("Race control").Add<QVAI_SceneManager>();
    // Without the shuffle, slot n holds the nth car of the entry list, which the tests rely on
    // when they address cars by slot.
    control->shuffleVehiclePositions = false;
    original = &world.Create("Toy");
    original->SetActive(false);
    original->Add<Body>().gravity = false;
    original->Add<ToyCar>();
    original->Add<QVAI_Main>();
  }
  // Appends an entry that is complete enough to start; a test then changes the one thing it is
  // about.
  QVAI_VehicleSettings& Add(int cars = 1) {
    QVAI_VehicleSettings& entry = control->vehicleList.emplace_back();
    entry.DefaultSettingsValues(200);
    entry.numberOfVehicles = cars;
    entry.vehiclePrefab = original->Get<QVAI_Main>();
    entry.qvaiWaypointManager = *paths;
    return entry;
  }
  /// The cars are copies of an inactive template, so they need activating.
  bool Start() {
    // The result is kept until the cars are active, since a failed start can leave the cars
    // spawned before the failure in spawnedVehicles.
    const bool isComplete = control->StartGame();
    for (const Ref<Object>& car : control->spawnedVehicles) car->SetActive(true);
    return isComplete;
  }
  void RaceReadyPanel_Refresh(SemaphoreStatus status) override {
    lights.emplace_back(world.Time(), status);
    lit.push_back(0);
    // Counted at the moment of the call, so the lamps have to be switched before the game is told:
    // at L1 one lamp must already be lit.
    for (const Ref<Object>& lamp : control->Lights2D) lit.back() += lamp->Get<Lamp>()->isLit;
  }
  void RaceStart() override { started = world.Time(); }

  World world{TestKit::Get().types};
  QVAI_WaypointManager* paths;
  QVAI_SceneManager* control;
  Object* original;
  std::vector<std::pair<double, SemaphoreStatus>> lights;
  std::vector<int> lit;  ///< lamps at each of these changes
  // Negative until the lights go out; loops that wait for the release test for this.
  double started = -1;
};

// Entries of one and three cars fill slots 0 to 3. The number in a name runs over the whole entry
// list, so the second entry's cars are "Toy 2" to "Toy 4" instead of starting again at 1.
TEST_F(RaceControl, PutsThePlayersCarFirst) {
  Add();
  Add(3);
  ASSERT_TRUE(Start());
  ASSERT_EQ(control->spawnedVehicles.size(), 4u);
  const auto& slots = paths->qvaiWaypointInstances[0].qvaiStartGrid->trPositions;
  for (size_t slot = 0; slot < 4; ++slot) {
    const QVAI_Main& driver = *control->Driver(slot);
    EXPECT_EQ(driver.qvaiCore.isPlayer, slot == 0);
    EXPECT_EQ(driver.qvaiCore.thisVehicleIndex, static_cast<int>(slot));
    EXPECT_EQ(driver.GetObject().name, "Toy " + std::to_string(slot + 1));
    EXPECT_EQ(driver.GetObject().Position(), slots[slot]->Position());
    EXPECT_FALSE(control->driverNames[slot].empty());
  }
}

TEST_F(RaceControl, MatchesAnOpponentToThePlayersParts) {
  struct Strength {
    float skill;
    float power;
  };
  // Starts a race of two and returns what the opponent in slot 1 was given. No other opponent is
  // ahead of it, so DrawRank yields 0 plus at most 0.05 jitter, well below the rank from which a
  // driver ignores how fast its car is.
  const auto strength = [&](float playersTuning, float tuning, float matchedPartsShare, float topSpeed_kph = 200) {
    control->vehicleList.clear();
    Add().raceValues = {.tuning = playersTuning};
    QVAI_VehicleSettings& opponent = Add();
    opponent.DefaultSettingsValues(topSpeed_kph);
    opponent.vehiclePrefab = original->Get<QVAI_Main>();
    opponent.raceValues = {.tuning = tuning};
    opponent.matchedPartsShare = matchedPartsShare;
    EXPECT_TRUE(Start());
    const QVAICore& driver = control->Driver(1)->qvaiCore;
    return Strength{driver.qvaiVS.opponentAILevel, driver.opponent.enginePower};
  };
  // The player's lead of 1.6 / 1, matched to three quarters, gives 1 + 0.6 * 0.75 = 1.45. With a
  // share of 0 the factor stays 1.
  EXPECT_GT(strength(1.6f, 1, 0.75f).power, 1.4f);
  EXPECT_LT(strength(1.6f, 1, 0).power, 1.1f);
  EXPECT_LT(strength(1.6f, 1.6f, 0.75f).power, 1.1f) << "has such parts, too";
  // A lead of 1 / 1.6 = 0.625 is raised to 1, so a better tuned opponent isn't made weaker.
  EXPECT_LT(strength(1, 1.6f, 0.75f).power, 1.1f);
  constexpr float kFasterCar = 230;
  // The opponent's car is set up for 230 against the player's 200, so here the match has to show
  // in skill and leave engine power nearly alone.
  EXPECT_GT(strength(1.6f, 1, 0.75f, kFasterCar).skill, 1.05f * strength(1, 1, 0.75f, kFasterCar).skill);
  EXPECT_LT(strength(1.6f, 1, 0.75f, kFasterCar).power, 1.1f) << "needs no more to be as fast";
}

// Keeps the last colour it was given, whatever the material's name.
struct Paintwork : Component, VehicleMesh {
  FIELDS(Paintwork)
  void SetMaterial(int, const std::string&) override {}
  void SetColor(const std::string&, const Color& given) override { color = given; }
  Color color;
};

TEST_F(RaceControl, PaintsATrailerLikeItsCar) {
  TestKit::Get().types.Add<Paintwork>();
  QVC_Main& trailer = MakePlainCar(world);
  trailer.qvcVS.isTrailer = true;
  trailer.GetObject().Add<Paintwork>();
  QVC_Main& car = MakePlainCar(world);
  car.qvcVS.connectTrailer = true;
  // The car receives a template of the trailer, so the one to check is the trailer that hangs on
  // the spawned car, not the object built above.
  car.connectedTrailer = std::make_shared<Template>(CopyTree(trailer.GetObject()));
  QVAI_VehicleSettings& entry = Add();
  entry.vehiclePrefab = car.GetObject().Add<QVAI_Main>();
  entry.changeColors = true;
  entry.VehicleMaterials = {"paint"};
  // With a single listed colour, ChoosePaint has just one result as long as random colours are
  // off.
  entry.VehicleColors = {{0, 1, 0, 1}};
  ASSERT_TRUE(Start());
  const Ref<QVC_Main>& towed = control->spawnedVehicles[0]->Get<QVC_Main>()->trailer_qvc_VehicleController;
  ASSERT_TRUE(towed);
  EXPECT_EQ(towed->GetObject().Get<Paintwork>()->color, entry.VehicleColors[0]);
}

TEST_F(RaceControl, ShufflesTheWholeGrid) {
  control->shuffleVehiclePositions = true;
  Add(8);
  std::set<std::vector<int>> orders;
  for (int race = 0; race < 4; ++race) {
    ASSERT_TRUE(Start());
    // A copy, because it gets sorted below to show that each entry appears exactly once.
    std::vector<int> order = control->indexShaffledList;
    for (size_t slot = 0; slot < 8; ++slot)
      EXPECT_EQ(control->indexShaffledInvList[static_cast<size_t>(order[slot])], static_cast<int>(slot));
    orders.insert(order);
    std::sort(order.begin(), order.end());
    EXPECT_THAT(order, ElementsAre(0, 1, 2, 3, 4, 5, 6, 7));
  }
  // Eight cars have 40320 orders, so four races seldom repeat one; a single repeat is still
  // accepted.
  EXPECT_GT(orders.size(), 2u);
}

// The slot cases damage index 1, the second of two cars, so the start has to fail even though the
// first car could be placed. Without a path the entry is skipped, which leaves no cars at all.
TEST_F(RaceControl, RefusesToStartWhenSomethingIsMissing) {
  struct Case {
    const char* name;
    std::function<void()> breakSetup;
    bool starts;
  };
  const Case cases[] = {
      {"no car", [&] { control->vehicleList[0].vehiclePrefab = {}; }, false},
      {"no path", [&] { control->vehicleList[0].qvaiWaypointManager = {}; }, false},
      {"slot at the origin", [&] { paths->qvaiWaypointInstances[0].qvaiStartGrid->trPositions[1]->SetPosition({}); },
       false},
      {"no slot", [&] { paths->qvaiWaypointInstances[0].qvaiStartGrid->trPositions[1] = {}; }, false},
      {"no status record", [&] { paths->qvaiWaypointInstances[0].vehicleWaypointStatus.resize(1); }, false},
      {"no grid", [&] { paths->RemoveStartGrid(0); }, false},
  };
  for (const Case& one : cases) {
    control->vehicleList.clear();
    // The grid is added anew before each case and damaged afterwards, so that every case begins
    // with slots to break.
    paths->AddStartGrid(0);
    Add(2);
    one.breakSetup();
    EXPECT_EQ(Start(), one.starts) << one.name;
  }
}

TEST_F(RaceControl, ReleasesAllCarsWhenTheLightsGoOut) {
  TestKit::Get().types.Add<Lamp>();
  for (int i = 0; i < 5; ++i) control->Lights2D.emplace_back(world.Create("Lamp")).Get()->Add<Lamp>();
  Add(3);
  ASSERT_TRUE(Start());
  bool held = true;
  // The limit of 10 s ends the loop if the lights never go out.
  while (started < 0 && world.Time() < 10) {
    // Sampled before the frame, so the step that releases the cars is not counted against them.
    for (size_t slot = 0; slot < 3; ++slot) held &= control->Driver(slot)->qvaiCore.semaphoreActive;
    world.Frame(0.04f);
  }
  EXPECT_TRUE(held);
  for (size_t slot = 0; slot < 3; ++slot) {
    EXPECT_FALSE(control->Driver(slot)->qvaiCore.semaphoreActive);
    // All lap clocks begin at the release itself, so no slot gains time.
    EXPECT_EQ(control->Driver(slot)->qvaiCore.startLapTime, started);
  }
  const SemaphoreStatus expected[] = {SemaphoreStatus::L1, SemaphoreStatus::L2, SemaphoreStatus::L3,
                                      SemaphoreStatus::L4, SemaphoreStatus::L5, SemaphoreStatus::End};
  ASSERT_EQ(lights.size(), 6u);
  for (size_t i = 0; i < 6; ++i) {
    EXPECT_EQ(lights[i].second, expected[i]) << i;
    // One change is due each second; the tolerance covers a single frame of 0.04 s.
    EXPECT_NEAR(lights[i].first, static_cast<double>(i + 1), 0.05) << i;
  }
  EXPECT_THAT(lit, ElementsAre(1, 2, 3, 4, 5, 0));
  EXPECT_EQ(lights.back().first, started) << "START! and the release are one step";
}

TEST_F(RaceControl, RanksEachCarOnce) {
  Add(5);
  ASSERT_TRUE(Start());
  world.Frame(0.02f);
  // Writes a race state by hand. A finish time of 0 means the car is still racing.
  const auto put = [&](size_t slot, int lap, int index, double finished = 0) {
    QVAICore& core = control->Driver(slot)->qvaiCore;
    core.lap = lap;
    // GetTotalMeters takes one crossing off, so this makes lap the number of full rounds in the
    // distance.
    core.lineCrossings = lap + 1;
    core.waypointRaceIndex = index;
    core.raceEnded = finished > 0;
    core.timeFinished = finished;
    // The car is put exactly on the last waypoint it passed, so its distance is a whole number of
    // spacings and equal states tie exactly.
    const PathPoint& point =
        paths->qvaiWaypointInstances[0].qvaiWaypointSpeed[static_cast<size_t>(index ? index - 1 : 0)].transform;
    control->Driver(slot)->GetObject().SetPosition(point.position);
  };
  put(0, 1, 10);
  put(1, 0, 150);
  put(2, 1, 10);  // level with slot 0
  put(3, 2, 5, 80);
  put(4, 2, 30, 90);  // further ahead, but finished later
  control->GetRanking();
  // Slots 3 and 4 have finished, at 80 and 90. Slots 0 and 2 are one lap and 9 waypoints in and
  // tie, so the lower slot leads; slot 1 has passed 149 waypoints but completed no lap.
  EXPECT_THAT(control->listVehiclePosition, ElementsAre(3, 4, 0, 2, 1));
  EXPECT_EQ(control->GetVehiclePosition(2), 4);
  EXPECT_EQ(control->GetPlayerPosition(), 3);
  put(4, 2, 30, 80);  // finished in the same step: slot order decides
  control->GetRanking();
  EXPECT_THAT(control->listVehiclePosition, ElementsAre(3, 4, 0, 2, 1));
}

// Keeps the gaps of the latest refresh only.
struct StandingsPanel : QVAI_CanvasSceneManager {
  FIELDS(StandingsPanel)
  std::vector<std::string> gaps;
  void ShowRanking(const std::vector<RankingLine>& lines) override {
    gaps.clear();
    for (const RankingLine& line : lines) gaps.push_back(line.gap);
  }
};

TEST_F(RaceControl, ShowsFinishTimesBehindTheWinner) {
  TestKit::Get().types.Add<StandingsPanel>();
  auto& panel = world.Create("Canvas").Add<StandingsPanel>();
  Add(3);
  ASSERT_TRUE(Start());
  // Set after Start, because StartGame overwrites it with the value from the rules.
  panel.rankingActive = true;
  control->semaphoreActive = false;
  world.Frame(0.02f);  // the drivers start
  for (const auto& [slot, finished] : {std::pair<size_t, double>{1, 80.5}, {0, 82}}) {
    QVAICore& core = control->Driver(slot)->qvaiCore;
    core.raceEnded = true;
    core.timeFinished = finished;
  }
  while (world.Time() < 0.3f) world.Frame(0.02f);
  // Refreshes are 0.25 s apart, so running to 0.3 s includes one that sees the finish times. Slot
  // 1 leads, slot 0 follows by 82 - 80.5 = 1.5 s, and slot 2 has no finish time to compare.
  EXPECT_THAT(panel.gaps, ElementsAre("LAP 0", "+00:01.50", "--:--,--"));
}

TEST_F(RaceControl, DrawsNamesFromTheWholeList) {
  QVAI_Resources& rules = control->Rules();
  for (const auto* names : {&rules.QVAI_CompetitorNames, &rules.QVAI_CompetitorSurnames})
    EXPECT_EQ(std::set(names->begin(), names->end()).size(), 99u);
  // Twenty cars draw from two flags, so missing either by chance is about a two in a million
  // event; it would mean that one end of the list can't be drawn.
  rules.QVAI_WorldFlags = {"first", "last"};
  rules.QVAI_TeamLogos.clear();
  Add(20);
  EXPECT_TRUE(Start());
  EXPECT_THAT(control->worldFlags, testing::IsSupersetOf({"first", "last"}));
  EXPECT_THAT(control->teamLogos, testing::Each(""));
}

TEST_F(RaceControl, KeepsItsRulesFromOtherRaces) {
  const auto asset = TestKit::Get().resources.Load<QVAI_Resources>(QVAI_Resources::kPath);
  // Copied by value before anything changes, so that later edits of the shared asset would be
  // noticed.
  const QVAI_Resources defaults = *asset;
  control->Rules().lapNumber = defaults.lapNumber + 3;
  Add();
  ASSERT_TRUE(Start());
  control->ToggleHelpArrows();
  EXPECT_EQ(control->Driver(0)->Settings().lapNumber, defaults.lapNumber + 3);

  const QVAI_Resources& next = world.Create("Next race").Add<QVAI_SceneManager>().Rules();
  EXPECT_TRUE(FieldsOf<QVAI_Resources>().Equal(&next, &defaults));
  EXPECT_TRUE(FieldsOf<QVAI_Resources>().Equal(asset.get(), &defaults));
}

TEST(RaceTimes, AreFormattedAsMinutesSecondsAndHundredths) {
  for (const auto& [seconds, text] :
       {std::pair{75.5f, "01:15.50"}, {9999.0f, "--:--.--"}, {0.0f, "--:--.--"}, {0.07f, "00:00.07"}})
    EXPECT_EQ(QVAI_SceneManager::CalcMSTime(seconds), text);
}

TEST_F(RaceControl, FollowsAnotherCar) {
  Add(3);
  ASSERT_TRUE(Start());
  // Slots count from 1 here and wrap around: down from 1 leads to 3, up from 3 back to 1.
  const std::pair<bool, int> changes[] = {{false, 3}, {true, 1}, {true, 2}, {false, 1}};
  for (const auto& [up, followed] : changes) {
    control->ChangeVehicle(up);
    EXPECT_EQ(control->cameraVehicleIndex, followed);
    for (int slot = 0; slot < 3; ++slot)
      EXPECT_EQ(control->Driver(static_cast<size_t>(slot))->qvaiCore.isPlayer, slot + 1 == followed);
  }
  control->EnableSlowMotion();
  // Slow motion cuts the physics step from 0.02 s to a fifth, and the second call restores it.
  EXPECT_NEAR(world.physicsStep, 0.004f, 1e-6f);
  control->EnableSlowMotion();
  EXPECT_NEAR(world.physicsStep, 0.02f, 1e-6f);
}

/// A fake camera with three car views and two TV camera groups.
struct CountingCamera : Component, RaceCamera {
  FIELDS(CountingCamera)
  int changes = 0;
  // Adds up the steps, so reapplying the current view with 0 leaves the count alone.
  void ChangeCamera(int step) override { changes += step; }
  int GetTotalVehicleCameraNumber() override { return 3; }
  int TVCameraContainers() const override { return 2; }
  void SetTVCameraContainer(int) override {}
  bool UseTVCameras() const override { return true; }
};

TEST_F(RaceControl, CyclesCamerasForSpectators) {
  QVAI_Resources& rules = control->Rules();
  rules.autoChangeVehicleCamera = rules.autoChangeTVCamera = rules.tvCameraActive = true;
  rules.autoChangeVehicleCameraTimeInterval = rules.autoChangeTVCameraTimeInterval = 1;
  TestKit::Get().types.Add<CountingCamera>();
  auto& camera = world.Create("QVS Camera").Add<CountingCamera>();
  Add();
  ASSERT_TRUE(Start());
  // Counts from the release, not from the start of the world. The half seconds used below lie
  // between changes due on whole seconds, so frame rounding can't alter the counts.
  const auto until = [&](double seconds) {
    while (started < 0 || world.Time() < started + seconds) world.Frame(0.02f);
  };
  until(3.5);
  EXPECT_EQ(camera.changes, 3) << "without a canvas it stays with the TV cameras";
  // Assigned by hand, since StartGame searched for a canvas before this one existed.
  control->qvai_canvasSceneManager = world.Create("Canvas").Add<QVAI_CanvasSceneManager>();
  until(4.5);
  EXPECT_FALSE(control->tvCameraActive) << "after the last TV camera group";
  until(7.5);
  EXPECT_TRUE(control->tvCameraActive) << "after all views of the car";
  EXPECT_EQ(camera.changes, 6);
}

}  // namespace
}  // namespace vehicle_sim
