/*
 * Gives a test a world with physics, a course and cars it can add and drive. The fixture is itself
 * the RaceGame service of that world, so drivers report laps and finishes to it, and a test reads
 * them from playerLaps and finished. Add places a car and releases its driver, then Drive advances
 * all cars together.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/testing/TestCourse.hpp"
#include "vehicle_sim/testing/TestKit.hpp"

namespace vehicle_sim {

/// Test fixture: toy cars on a test course, with AI drivers that have sensors but no Racecraft.
class Drivers : public testing::Test, protected RaceGame {
 protected:
  explicit Drivers(const TestCourse& course = {}) {
    Resources& resources = TestKit::Get().resources;
    world.Provide(resources);
    world.Provide(static_cast<RaceGame&>(*this));
    world.AddSystem<engine::Physics>(world, resources.Load<PhysicsRules>("Assets/Physics"));
    paths = &course.Make(world);
  }

  /// Adds a car at a waypoint, offset to the right by the given m.
  QVAI_Main& Add(int point, float lateralOffset = 0) {
    Object& car = world.Create("Car");
    car.SetActive(false);
    Body& body = car.Add<Body>();
    body.gravity = false;
    auto& hull = car.AddChild("Hull").Add<BoxCollider>();
    // The box spans 0.3 to 1.3 m above the car's origin, which leaves a gap to a road at that
    // height.
    hull.centre = {0, 0.8f, 0};
    hull.size = {1.8f, 1, 4.3f};
    car.Add<ToyCar>();
    const Asset<Template> driver = TestKit::Get().resources.Load<Template>("Prefabs/GameSystem/AIDriver");
    QVAI_Main& created = car.Add<QVAI_Main>();
    // The template's values come first, since copying them later would overwrite the settings made
    // below. The pivot is looked up once the template's children have been copied in.
    FieldsOf<QVAI_Main>().Copy(&created, driver->Root().Get<QVAI_Main>());
    for (const auto& part : driver->Root().Children()) world.Copy(*part, &car);
    created.qvaiCore.rayCastPivot = car.Find("RayCastPivot");
    created.qvaiWaypointManager = *paths;
    created.qvaiCore.thisVehicleIndex = cars++;
    QVAICore_VehicleSettings& settings = created.qvaiCore.qvaiVS;
    settings.lapNumber = 100;
    settings.automaticSpeed[0] = {.maxTargetSpeed = 200, .targetSpeedMultiplier = 1};
    settings.maximumPilotSteeringAI = settings.maximumPilotThrottleAI = true;
    const PathPoint& at = paths->qvaiWaypointInstances[0].qvaiWaypointSpeed[static_cast<size_t>(point)].transform;
    car.SetPositionAndRotation(at.position + at.Right() * lateralOffset, at.rotation);
    car.SetActive(true);
    // The driver gets one frame between activation and release. The whole world advances, so cars
    // added earlier move on by 0.02 s too.
    world.Frame(0.02f);
    created.Release();
    return created;
  }
  static ToyCar& Toy(QVAI_Main& driver) { return *driver.GetObject().Get<ToyCar>(); }

  void Drive(float seconds, float frame = 0.02f) {
    // Half a frame of slack absorbs rounding in the sum: 1 s at 0.02 s gives 50 frames, not 51.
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

}  // namespace vehicle_sim
