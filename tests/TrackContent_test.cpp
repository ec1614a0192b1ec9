#include <gtest/gtest.h>

#include <sstream>

#include "engine/math/Numbers.hpp"
#include "engine/physics/MeshCollider.hpp"
#include "engine/physics/Physics.hpp"
#include "engine/storage/Files.hpp"
#include "tests/Paddock.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace tests {
namespace {

using namespace engine;  // NOLINT
using vehicle_sim::PathPoint;
using vehicle_sim::QVAI_WaypointInstance;
using vehicle_sim::QVAI_WaypointManager;

/// Lap length and road width from the designers' table.
std::pair<float, float> TableDimensions(const std::string& track) {
  std::istringstream table(ReadFile("content/tables/LevelMapConfig.csv").value_or(""));
  for (std::string line; std::getline(table, line);) {
    std::istringstream row(line);
    std::vector<std::string> cells;
    for (std::string cell; std::getline(row, cell, ',');) cells.push_back(cell);
    if (cells.size() > 6 && cells[1] == track) return {std::stof(cells[5]), std::stof(cells[6])};
  }
  return {};
}

/// All built tracks satisfy the invariants that races rely on.
TEST(TrackContent, IsReadyToRace) {
  Paddock paddock;
  Resources& resources = paddock.Resources();
  World world(paddock.Types());
  world.Provide(resources);
  Physics& physics = world.AddSystem<Physics>(world, resources.Load<PhysicsRules>("Assets/Physics"));

  int tracks = 0;
  for (const auto& file : std::filesystem::directory_iterator(PackagedFolder() / "Prefabs/GameSystem/LevelMap")) {
    const std::string name = file.path().stem();
    SCOPED_TRACE(name);
    const auto map = resources.Load<Template>("Prefabs/GameSystem/LevelMap/" + name);
    ASSERT_TRUE(map);
    ++tracks;
    world.EnterScene(map->Root());
    ASSERT_EQ(world.FindAll<QVAI_WaypointManager>().size(), 1u);
    const auto control = world.FindAll<vehicle_sim::QVAI_SceneManager>();
    ASSERT_EQ(control.size(), 1u);
    EXPECT_FALSE(control[0]->shuffleVehiclePositions) << "the first entry is the player";
    EXPECT_EQ(control[0]->cameraVehicleIndex, 1);
    EXPECT_EQ(world.FindAll<vehicle_sim::QVC_CanvasSceneManager>().size(), 1u);
    const QVAI_WaypointInstance& path = world.Find<QVAI_WaypointManager>()->qvaiWaypointInstances.at(0);
    const auto& speed = path.qvaiWaypointSpeed;
    const auto& line = path.qvaiWaypointNavigator;

    EXPECT_TRUE(path.isLoop && path.isRaceTrack);
    EXPECT_GE(speed.size(), line.size());
    EXPECT_EQ(path.raceWidths.size(), speed.size());
    EXPECT_GE(path.numberOfSpeedPreset, 1);
    EXPECT_GE(path.numberOfNavigatorPreset, 1);
    float length = 0;
    float width = 0;
    for (size_t i = 0; i < speed.size(); ++i) {
      const PathPoint& here = speed[i].transform;
      const PathPoint& next = speed[(i + 1) % speed.size()].transform;
      const float step = Distance(here.position, next.position);
      EXPECT_NEAR(step, 5, 0.1f) << i;
      EXPECT_GT(Dot(here.Forward(), (next.position - here.position) / step), 0.9f) << i;
      length += step;
      width += path.raceWidths[i] / static_cast<float>(speed.size());
      ASSERT_EQ(speed[i].curveStraightnessForSpeedList.size(), static_cast<size_t>(path.numberOfSpeedPreset));
      ASSERT_EQ(line[i].valuesList.size(), static_cast<size_t>(path.numberOfNavigatorPreset));
      for (const auto& value : line[i].valuesList) {
        EXPECT_LT(Distance(value.originalPostion, here.position), path.raceWidths[i] / 2) << i;
        const RayHit road = physics.Cast({value.originalPostion + Vec3::kUp, -Vec3::kUp, 2}, {.triggers = false});
        ASSERT_TRUE(road) << i;
        EXPECT_EQ(road.collider->material, "Asphalt") << i;
        EXPECT_NEAR(road.point.y, value.originalPostion.y, 0.12f) << i;
      }
    }
    EXPECT_TRUE(length > 2000 && length < 4300) << length;
    const auto [tableLength, tableWidth] = TableDimensions(name);
    EXPECT_NEAR(tableLength, length, 10) << "see content/tables/LevelMapConfig.csv";
    EXPECT_NEAR(tableWidth, width, 0.6f);

    const auto& grid = path.qvaiStartGrid->trPositions;
    ASSERT_EQ(grid.size(), 30u);
    EXPECT_EQ(path.vehicleWaypointStatus.size(), 30u);
    for (size_t i = 0; i < grid.size(); ++i) {
      ASSERT_TRUE(grid[i]) << i;
      EXPECT_NE(grid[i]->Position(), Vec3()) << i;
      EXPECT_GT(grid[i]->Up().y, 0.99f) << i;
    }
    EXPECT_FALSE(world.FindAll<vehicle_sim::QVAI_TVCameraContainer>().at(0)->tvCameras.empty());
  }
  EXPECT_GT(tracks, 0);
}

}  // namespace
}  // namespace tests
