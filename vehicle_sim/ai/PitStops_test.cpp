/*
 * Drives simulated cars round a circuit with one pit lane and checks the states they pass through.
 * The fixture builds the lane and its garage, AddLowOnFuel creates a car with a reason to stop,
 * and DriveUntil steps the world and records each change of state. The cases cover a full stop, a
 * missed entry, a stop that is skipped and a start from inside the garage.
 */
#include "vehicle_sim/ai/TrackObjects.hpp"
#include "vehicle_sim/testing/Drivers.hpp"

namespace vehicle_sim {
namespace {

using enum WaypointStatus;

/// A pit lane beside the far straight, which runs west, with one garage halfway along.
class PitStops : public Drivers {
 protected:
  PitStops() : Drivers({{{{-400, 0}, 60}, {{400, 0}, 60}, {{400, 150}, 60}, {{-400, 150}, 60}}}) {
    QVAI_WaypointInstance& lane = paths->qvaiWaypointInstances.emplace_back();
    lane.isRaceTrack = lane.isLoop = false;
    lane.numberOfNavigatorPreset = lane.numberOfSpeedPreset = 1;
    const Quat west = Quat::Euler(0, -90, 0);
    for (int x = 150; x >= -150; x -= 5) {
      // The lane swings away from the straight and back: z is 154 at x = 150, 156 at x = 140, and
      // stays at 166 from x = 90 to x = -90.
      const Vec3 position{static_cast<float>(x), 0, 154 + std::min(12.0f, static_cast<float>(150 - std::abs(x)) / 5)};
      lane.qvaiWaypointSpeed.push_back({{position, west}, {1}, 1});
      QVAICore_WPNavigatorValue& point = lane.qvaiWaypointNavigator.emplace_back().valuesList.emplace_back();
      point.originalPostion = position;
      point.originalRotation = west;
      lane.raceWidths.push_back(8);
    }
    box.SetPositionAndRotation({0, 0, 168}, west);
    auto& slots = box.Add<QVAI_GaragePitstopPositions>();
    // Both slots are the same box, so it serves cars with even and odd indices.
    slots.positionA = slots.positionB = box;
    lane.goGargesPitstopPositions = {box};
    box.Add<QVAI_GarageInsidePositions>().positionA = inside;
    // This is 18 m from the box and faces it. LeaveGarage waits until the car is within 10 m, so
    // the car has to drive out first.
    inside.SetPositionAndRotation({0, 0, 186}, Quat::Euler(0, 180, 0));
    lane.goGargesInsidePositions = {box};
    paths->AddPitstopConnectionElements();
  }

  QVAI_Main& AddLowOnFuel(int point) {
    QVAI_Main& driver = Add(point);
    Toy(driver).wear.lowFuel = true;
    driver.qvaiCore.qvaiVS.isSpeedLimitInGarages = true;
    driver.qvaiCore.qvaiVS.automaticSpeed[1] = driver.qvaiCore.qvaiVS.automaticSpeed[0];
    return driver;
  }
  /// The states that the driver passes through until it reaches `status`.
  std::vector<WaypointStatus> DriveUntil(const QVAI_Main& driver, WaypointStatus status) {
    std::vector<WaypointStatus> all{driver.qvaiCore.waypointStatus};
    // Gives up after 60 simulated seconds, which the check below reports. One more frame runs
    // after the wanted state is recorded, and states are sampled once per frame.
    for (const double end = world.Time() + 60; all.back() != status && world.Time() < end; world.Frame(0.02f))
      if (driver.qvaiCore.waypointStatus != all.back()) all.push_back(driver.qvaiCore.waypointStatus);
    EXPECT_EQ(all.back(), status);
    return all;
  }
  QVAI_VehicleWaypointStatus& Record(size_t car) { return paths->qvaiWaypointInstances[1].vehicleWaypointStatus[car]; }

  Object& box = world.Create("Box");
  Object& inside = world.Create("Garage");
};

TEST_F(PitStops, ACarThatNeedsFuelStopsAndRacesOn) {
  QVAI_Main& driver = AddLowOnFuel(80);
  EXPECT_THAT(DriveUntil(driver, isInPitStop),
              testing::ElementsAre(raceTrack, reduceSpeedBeforePitstop, goToFirstPitstopWaypoint,
                                   goToPointBeforePitstop, goToPitstop, isInPitStop));
  // Otherwise CheckPitstopNeed would reserve another stop once the car is back on the track.
  Toy(driver).wear.lowFuel = false;
  const double arrived = world.Time();
  EXPECT_TRUE(Record(0).isPitstopBusy);
  DriveUntil(driver, pitStopFinished);
  // The AI's waiting time is drawn at random, so any stop from 4.95 to 8.05 s passes.
  EXPECT_NEAR(world.Time() - arrived, 6.5, 1.55);
  EXPECT_LT(Distance(driver.GetObject().Position(), box.Position()), 2.5f);
  EXPECT_THAT(DriveUntil(driver, raceTrack), testing::ElementsAre(pitStopFinished, pitStopExit, raceTrack));
  // The reservation went on arrival, the busy mark on leaving the box.
  EXPECT_FALSE(Record(0).isPitstopBusy || Record(0).reservePitstopInstance);
  Drive(35);
  EXPECT_EQ(driver.qvaiCore.lap, 0);
  EXPECT_EQ(driver.qvaiCore.resets, 0);
}

TEST_F(PitStops, AMissedEntryFreesTheBoxForNeighbours) {
  QVAI_Main& first = AddLowOnFuel(100);
  QVAI_Main& second = AddLowOnFuel(30);
  // Too short to reach the lane, so EnterPitLaneOrGiveUp times out after a few frames of 0.02 s.
  first.qvaiCore.qvaiVS.skipAfterTime = 0.1f;
  DriveUntil(first, goToFirstPitstopWaypoint);
  EXPECT_TRUE(Record(0).isPitstopBusy);
  // Two states mean that the car went straight back to the race track without entering the lane.
  EXPECT_THAT(DriveUntil(first, raceTrack), testing::SizeIs(2));
  EXPECT_FALSE(Record(0).isPitstopBusy);
  DriveUntil(second, isInPitStop);
  EXPECT_EQ(second.qvaiCore.lap, -1);
}

TEST_F(PitStops, ACarSkipsTheStopWhenItsNeighbourIsInOrItHasNoBox) {
  for (const bool hasBox : {true, false}) {
    QVAI_Main& driver = AddLowOnFuel(100);
    // Only the record of car 1 is marked, which is enough for HasBusyNeighbour. The second pass
    // clears the mark and removes the garages instead, so AddPitStopSignal finds no box.
    Record(1).isPitstopBusy = hasBox;
    if (!hasBox) paths->qvaiWaypointInstances[1].goGargesPitstopPositions.clear();
    Drive(70);
    EXPECT_EQ(driver.qvaiCore.lap, 0) << hasBox;
    EXPECT_EQ(Toy(driver).refuelSteps + driver.qvaiCore.resets, 0) << hasBox;
    world.Destroy(driver.GetObject());
  }
}

TEST_F(PitStops, ACarLeavesTheGarageThatItStartsIn) {
  QVAI_Main& original = AddLowOnFuel(0);
  // The car serves only as the template for the entry below; the one that drives is spawned by
  // StartGame.
  original.GetObject().SetActive(false);
  auto& control = world.Create("Race control").Add<QVAI_SceneManager>();
  QVAI_VehicleSettings& entry = control.vehicleList.emplace_back();
  entry.DefaultSettingsValues(200);
  entry.vehiclePrefab = original;
  entry.qvaiWaypointManager = *paths;
  paths->qvaiWaypointInstances[1].pitStopDistanceFromPath = 20;
  // The start lane and the garage flag are set in the car's record on both paths, so they agree
  // whichever is read.
  for (QVAI_WaypointInstance& path : paths->qvaiWaypointInstances) {
    path.vehicleWaypointStatus[0].vehicleStartFromWaypointnstance = 1;
    path.vehicleWaypointStatus[0].isInsideGarage = true;
  }
  ASSERT_TRUE(control.StartGame());
  control.spawnedVehicles[0]->SetActive(true);
  EXPECT_LT(Distance(control.Driver(0)->qvaiCore.outsideGarageDestination, box.Position()), 0.01f);
  // The car starts in the pit lane, so none of the entry states may appear.
  EXPECT_THAT(DriveUntil(*control.Driver(0), raceTrack),
              testing::ElementsAre(startInsideGarage, pitStopExit, raceTrack));
  EXPECT_FALSE(Record(0).isPitstopBusy);
}

}  // namespace
}  // namespace vehicle_sim
