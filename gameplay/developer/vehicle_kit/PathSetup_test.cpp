/*
 * Checks that path setup exchanges race control for the car, and that race control can be brought
 * back.
 */
#include "gameplay/developer/vehicle_kit/PathSetup.hpp"

#include <gtest/gtest.h>

#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace gameplay {
namespace {

TEST(PathSetup, SwapsRaceControlForTheSetUpCar) {
  engine::ComponentTypes types;
  vehicle_sim::AddVehicleTypes(types);
  engine::World world(types);
  engine::Object& race = world.Create("Race control");
  race.Add<vehicle_sim::QVAI_SceneManager>();
  engine::Object& car = world.Create("Car");
  // Starts inactive, so that the later check proves that setup activated it.
  car.SetActive(false);
  auto& paths = world.Create("Paths").Add<vehicle_sim::QVAI_WaypointManager>();
  paths.qvaiPathSetupVehicle = car;

  EnablePathWaypointSetup(paths, false);
  EXPECT_FALSE(race.IsActive());
  EXPECT_TRUE(car.IsActive());
  // Race control is inactive by now, so this also covers finding inactive objects.
  SetManagerStatus(world, true);
  EXPECT_TRUE(race.IsActive());
}

}  // namespace
}  // namespace gameplay
