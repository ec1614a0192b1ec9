/*
 * Tests the waypoint calculations on paths laid out in a small world. The fixture supplies one
 * manager with one empty path; Lay fills a path with speed waypoints and a racing line from
 * headings and heights, and a test then runs steps of the manager and reads their results from the
 * path. Lay appends, so a test that lays several paths in the same instance resets it first.
 */
#include <gtest/gtest.h>

#include "engine/math/Numbers.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/paths/CurveStraightness.hpp"
#include "vehicle_sim/paths/PathTypes.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {
namespace {

using namespace engine;  // NOLINT

class Paths : public testing::Test {
 protected:
  static const ComponentTypes& Types() {
    // Built on first use, shared by the tests and never deleted, so no destructor runs for it at
    // exit.
    static const ComponentTypes* const kTypes = [] {
      auto* types = new ComponentTypes;
      Physics::AddTypes(*types);
      AddPathTypes(*types);
      return types;
    }();
    return *kTypes;
  }
  Paths() {
    manager.showLogs = false;
    manager.qvaiWaypointInstances.resize(1);
  }

  /// Builds a path with a waypoint every 5 m; `at` returns each one's heading in degrees and its height.
  void Lay(int count, const std::function<Vec2(int)>& at, bool isLoop = true, size_t instance = 0) {
    if (manager.qvaiWaypointInstances.size() <= instance) manager.qvaiWaypointInstances.resize(instance + 1);
    QVAI_WaypointInstance& path = manager.qvaiWaypointInstances[instance];
    path.isLoop = isLoop;
    path.numberOfNavigatorPreset = path.numberOfSpeedPreset = 1;
    Vec3 position;
    for (int i = 0; i < count; ++i) {
      const Quat heading = Quat::Euler(0, at(i).x, 0);
      position.y = at(i).y;
      path.qvaiWaypointSpeed.push_back({{position, heading}, {1}, 1});
      QVAICore_WPNavigatorValue point;
      point.originalPostion = position;
      path.qvaiWaypointNavigator.push_back({{}, {point}});
      position += heading * Vec3::kForward * 5;
    }
  }
  const QVAI_WaypointSpeed& Speed(size_t i) { return manager.qvaiWaypointInstances[0].qvaiWaypointSpeed[i]; }

  // Must stay above `manager`: members are initialised in order of declaration, and the manager is
  // created in this world. The constructor body runs after both.
  World world{Types()};
  QVAI_WaypointManager& manager = world.Create("Paths").Add<QVAI_WaypointManager>();
};

TEST_F(Paths, StraightnessReflectsCornersAndSlopes) {
  struct Case {
    const char* name;
    std::function<Vec2(int)> at;
    float straightness;  // of point 0
    float slope;         // of point 0
  };
  const Case cases[] = {
      {"straight and flat",
       [](int) {
         return Vec2{0, 0};
       },
       1, 1},
      {"even bend",
       [](int i) {
         // Twenty steps of 2 degrees to the same side multiply up to cos(2 degrees)^140, about
         // 0.918.
         return Vec2{2.0f * static_cast<float>(i), 0};
       },
       std::pow(std::cos(2 * kDegrees), 7 * 20.0f), 1},
      {"wiggle",
       [](int i) {
         // The turn changes sides at each step, so only the first one counts: about 0.990.
         return Vec2{i % 2 ? 3.0f : 0.0f, 0};
       },
       std::pow(std::cos(3 * kDegrees), 7.0f), 1},
      {"slope within the dead band",
       [](int i) {
         // Over 5 waypoints the climb is 0.0005, which makes verticalCurve 1.025, too close to 1
         // to count.
         return Vec2{0, static_cast<float>(i) * 0.0001f};
       },
       1, 1},
      {"climb begins",
       [](int i) {
         // verticalCurve is capped at 3, which an amplifier of 0.25 turns into 1.5, squared 2.25.
         // The exponent is 2 here: SetDefaultHeightDifferenceParameters, which sets 1.5, isn't
         // called.
         return Vec2{0, static_cast<float>(i)};
       },
       1, 2.25f},
      {"descent begins",
       [](int i) {
         // Capped at 0, which a reducer of 0.45 turns into 0.55, squared 0.3025.
         return Vec2{0, static_cast<float>(-i)};
       },
       1, 0.3025f},
  };
  for (const Case& one : cases) {
    manager.qvaiWaypointInstances[0] = {};
    Lay(100, one.at);
    for (int run = 0; run < 2; ++run) {  // recomputing gives the same result
      manager.CurveStraighnessForSpeed(0);
      EXPECT_NEAR(Speed(0).curveStraightnessForSpeedList[0], one.straightness, 1e-3f) << one.name;
      EXPECT_NEAR(Speed(0).heightStraightnessForSpeed, one.slope, 1e-3f) << one.name;
    }
  }
}

TEST_F(Paths, OpenPathsSlowDownAtTheirEnd) {
  Lay(
      30, [](int) { return Vec2{}; }, false);
  manager.CurveStraighnessForSpeed(0);
  // With 20 waypoints ahead the ramp starts at 30 - 20 - 1 = 9 and takes 19 steps, so it reaches 0
  // at point 28.
  const std::pair<size_t, float> expected[] = {{0, 1}, {9, 1}, {10, 1 - 1 / 19.0f}, {28, 0}, {29, 0}};
  for (const auto& [i, straightness] : expected)
    EXPECT_NEAR(Speed(i).curveStraightnessForSpeedList[0], straightness, 1e-5f) << i;

  manager.qvaiWaypointInstances[0] = {};
  Lay(
      20, [](int) { return Vec2{}; }, false);  // too short for the ramp
  // The ramp would start at 20 - 20 - 1 = -1, so the last point is rated by curvature like the
  // others.
  manager.CurveStraighnessForSpeed(0);
  EXPECT_EQ(Speed(19).curveStraightnessForSpeedList[0], 1);
}

TEST_F(Paths, RacingLinesStoreDirectionAndCurvature) {
  Lay(40, [](int i) { return Vec2{i < 20 ? 0.0f : 30.0f, 0}; });
  manager.CurveStraighnessForNavigator(0);
  const auto& points = manager.qvaiWaypointInstances[0].qvaiWaypointNavigator;
  EXPECT_EQ(points[5].valuesList[0].waypointRelativeDirectionNavigator, Vec3::kForward);
  EXPECT_NEAR(points[5].valuesList[0].dotNavigator, 1, 1e-5f);
  // The line leaves point 19 at 0 degrees and point 20 at 30: cos(30 degrees)^7 is about 0.365.
  EXPECT_NEAR(points[19].valuesList[0].dotNavigator, std::pow(std::cos(30 * kDegrees), 7.0f), 1e-4f);
  // The samples at points 21 to 37 are turned by 30 degrees and halve the product nine times, to
  // about 0.002.
  EXPECT_LT(points[10].valuesList[0].curveStraightnessForNavigator, 0.1f);

  manager.SetWaypontNavigatorColors(0);
  // Lay stored a speed straightness of 1, for which ColorByStraightness gives pure green.
  EXPECT_EQ(points[5].colors.at(0), (Color{0, 1, 0, 1}));
}

TEST_F(Paths, GridIsLaidOutBehindTheLine) {
  struct Case {
    bool isLoop;
    int points;
    std::vector<int> at;  // waypoint of the first three slots and of the last; -1 when it doesn't fit
  };
  // Slots are two waypoints apart: on the loop slot 29 lands at 196 - 58 = 138, while on the open
  // path 57 - 58 falls before the start.
  const Case cases[] = {
      {true, 200, {196, 194, 192, 138}}, {false, 100, {57, 55, 53, -1}}, {false, 50, {-1, -1, -1, -1}}};
  for (const Case& one : cases) {
    manager.qvaiWaypointInstances[0] = {};
    Lay(
        one.points, [](int) { return Vec2{}; }, one.isLoop);
    manager.AddStartGrid(0);
    manager.AddStartGrid(0);  // replaces the first grid
    EXPECT_EQ(world.FindAll<QVAICore_StartGrid>().size(), 1u);
    const auto& slots = manager.qvaiWaypointInstances[0].qvaiStartGrid->trPositions;
    ASSERT_EQ(slots.size(), 30u);
    for (size_t i = 0; i < 4; ++i) {
      // Entry 3 stands for slot 29. Both are odd, so the left or right check below holds for it
      // too.
      const Ref<Object>& position = slots[i < 3 ? i : 29];
      ASSERT_EQ(static_cast<bool>(position), one.at[i] >= 0) << one.points << " " << i;
      if (position) {
        EXPECT_EQ(position->Position(), Vec3(i % 2 ? -5.0f : 5.0f, 0, static_cast<float>(one.at[i]) * 5)) << i;
      }
    }
    EXPECT_EQ(manager.qvaiWaypointInstances[0].vehicleWaypointStatus.size(), 30u);
    // Must run before the next case resets the instance and with it qvaiStartGrid: a grid left in
    // the world would raise the count that FindAll checks.
    manager.RemoveStartGrid(0);
  }
}

TEST_F(Paths, PitPathsFindTheirEntryAndExit) {
  Lay(100, [](int) { return Vec2{}; });
  Lay(
      10, [](int) { return Vec2{}; }, false, 1);
  // The pit path now runs from z 102.5, between waypoints 20 and 21, to z 147.5, between 29 and
  // 30.
  for (QVAI_WaypointSpeed& point : manager.qvaiWaypointInstances[1].qvaiWaypointSpeed)
    point.transform.position += Vec3{8, 0, 102.5f};  // halfway between two waypoints: the earlier wins
  manager.qvaiWaypointInstances.resize(3);           // an empty path
  manager.AddPitstopConnectionElements();
  EXPECT_EQ(manager.qvaiWaypointInstances[1].pitstopInstanceCloserIndexAtEntrance, 20);
  EXPECT_EQ(manager.qvaiWaypointInstances[1].pitstopInstanceCloserIndexAtExit, 29);
  EXPECT_EQ(manager.qvaiWaypointInstances[2].pitstopInstanceCloserIndexAtExit, 0);
  EXPECT_THROW(manager.CurveStraighnessForSpeed(3), std::out_of_range);
}

TEST_F(Paths, AreStoredInTemplates) {
  Lay(3, [](int i) { return Vec2{10.0f * static_cast<float>(i), 1}; });
  manager.qvaiWaypointInstances[0].raceWidths = {10, 11, 12};
  manager.CurveStraighnessForSpeed(0);
  manager.CurveStraighnessForNavigator(0);
  Value written;
  FieldsOf<QVAI_WaypointManager>().Write(&manager, nullptr, written);
  Report report;
  QVAI_WaypointManager read;
  Loader loader{.report = report};
  FieldsOf<QVAI_WaypointManager>().Read(&read, ParseYaml(ToYaml(written), report), loader);
  // The message is streamed only on failure, so front() isn't called on an empty list.
  EXPECT_TRUE(report.Ok()) << report.lines.front();
  const QVAI_WaypointInstance& a = manager.qvaiWaypointInstances[0];
  const QVAI_WaypointInstance& b = read.qvaiWaypointInstances.at(0);
  EXPECT_EQ(a.qvaiWaypointSpeed, b.qvaiWaypointSpeed);
  EXPECT_EQ(a.raceWidths, b.raceWidths);
  // Compared field by field because the whole points differ: reading fills `transform`, which Lay
  // leaves at its default.
  for (size_t i = 0; i < 3; ++i) {
    const QVAICore_WPNavigatorValue& before = a.qvaiWaypointNavigator[i].valuesList[0];
    const QVAICore_WPNavigatorValue& after = b.qvaiWaypointNavigator.at(i).valuesList.at(0);
    EXPECT_EQ(before.originalPostion, after.originalPostion);
    EXPECT_EQ(after.transform.position, after.originalPostion);
    EXPECT_EQ(before.dotNavigator, after.dotNavigator);
  }
}

}  // namespace
}  // namespace vehicle_sim
