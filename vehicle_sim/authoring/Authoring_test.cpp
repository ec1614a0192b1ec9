/*
 * Checks the authoring tools that rig a car, sort its parts into layers, lay out paths, scan a
 * body into boxes and edit lists of settings. Most tests change the fixture's car or build a few
 * objects in its world, call one tool, and compare the result with numbers worked out by hand from
 * the sizes given. Several run a tool twice or pass it an index out of range, because in an editor
 * a tool has to leave earlier work intact. Positions are in metres.
 */
#include <gmock/gmock.h>

#include "vehicle_sim/authoring/BodyScan.hpp"
#include "vehicle_sim/authoring/CarRig.hpp"
#include "vehicle_sim/authoring/KitLayers.hpp"
#include "vehicle_sim/authoring/PathEdits.hpp"
#include "vehicle_sim/authoring/SensorRig.hpp"
#include "vehicle_sim/authoring/SettingsEdits.hpp"
#include "vehicle_sim/controller/QTTWC_Core.hpp"
#include "vehicle_sim/testing/TestWorld.hpp"

namespace vehicle_sim {
namespace {

// GoogleTest builds a new fixture for each test, so wheels, layers and settings changed in one
// don't reach the next.
class Authoring : public PlainCarTest {};

// Wheel 0 already has its collider, so the second call moves it without handing out roles, and the
// steering switched off by hand stays off. Index 4 has no mesh: the call returns before it adds a
// mount, which leaves four children.
TEST_F(Authoring, KeepsTheRolesOfAnExistingWheel) {
  Object& container = CarRig::CreateWheelCollidersContainer(car);
  const QVC_Wheel* before = car.qvc_wheels[0].Get();
  settings.qvcWheelSettings[0].isSteer = false;
  EXPECT_EQ(CarRig::GenerateWheelCollider(car, 0, container), before);
  EXPECT_FALSE(settings.qvcWheelSettings[0].isSteer);
  EXPECT_EQ(CarRig::GenerateWheelCollider(car, 4, container), nullptr);
  EXPECT_EQ(container.Children().size(), 4u);
}

TEST_F(Authoring, DerivesPositionsFromTheWheels) {
  EXPECT_FALSE(CarRig::IsVehicleCOMDefaultPosition(car));
  CarRig::SetVehicleCOMDefaultPosition(car);
  EXPECT_TRUE(CarRig::IsVehicleCOMDefaultPosition(car));
  // The centre of mass lies half the 0.15 m suspension travel below the wheels and 0.1 m up again:
  // 0.1 - 0.075 = 0.025.
  EXPECT_NEAR(car.trVehicleCOM->LocalPosition().y, 0.1f - 0.15f / 2, 1e-4f);
  EXPECT_NEAR(CarRig::GetLocalGroundFloor(car).y, car.SetSpownQuote(), 1e-5f);
  Object& exhaust = car.GetObject().AddChild("Exhaust");
  CarRig::SetExhaustDefaultPosition(car, exhaust);
  // Two wheel radii behind the rear axle: -1.3 - 0.66 = -1.96.
  EXPECT_NEAR(exhaust.LocalPosition().z, -1.3f - 2 * 0.33f, 1e-4f);

  // One line runs along x, the other upwards through x = 0.3. Their samples cover -0.5 to 0.49 m
  // around the midpoints and meet at (0.3, 0, 0). The search stops at the first pair within a
  // step, which may be a neighbouring sample, hence a tolerance just above 0.01.
  const auto meeting = CarRig::GetMinDistance({{}, Vec3::kRight}, {{0.3f, 0.2f, 0}, Vec3::kUp}, 100, 0.01f, 1);
  ASSERT_TRUE(meeting);
  EXPECT_LT(Distance(meeting->position, {0.3f, 0, 0}), 0.011f);
  // These lines pass 0.1 m apart, ten times the step, so no pair of samples is close enough.
  EXPECT_FALSE(CarRig::GetMinDistance({{}, Vec3::kRight}, {{0, 0, 0.1f}, Vec3::kUp}, 100, 0.01f, 1));
}

TEST_F(Authoring, SortsPartsIntoLayers) {
  const QVS_LayerManager& layers = *car.kit->layers;
  Object& root = car.GetObject();
  Object& trigger = root.AddChild("Trigger");
  Object& helmet = root.AddChild("Helmet");
  trigger.Add<BoxCollider>().trigger = true;
  const Object& visor = helmet.AddChild("Visor");
  const Object& hitch = root.AddChild("TractorAttachmentPoint");
  // The visor is a child of the helmet and the hitch a child of the car. Both first get the
  // vehicle layer in the walk over the whole car and must end up with their special ones.
  KitLayers::SetDefaultVehicleLayers(car, &helmet);
  EXPECT_EQ(car.trChassis->layer, layers.layerVehicle);
  EXPECT_EQ(trigger.layer, layers.layerTrigger);
  EXPECT_EQ(visor.layer, layers.layerHelmet);
  EXPECT_EQ(hitch.layer, layers.layerAttachmentPoint);
  KitLayers::SetDefaultMirrorCameraLayers(car);
  // The shift binds tighter than the &, so this reads the single bit of that layer.
  EXPECT_TRUE(settings.mirrorsCameraCullingMask >> layers.layerRoad & 1);
  EXPECT_FALSE(settings.mirrorsCameraCullingMask >> layers.layerMarker & 1);
}

TEST_F(Authoring, PutsSensorsOnTheBodysOutline) {
  Object& model = ground.GetWorld().Create("Model");
  model.layer = car.kit->layers->layerObstacle;
  auto& hull = model.Add<BoxCollider>();
  hull.centre = {0, 0.6f, 0};
  hull.size = {2, 1, 4};
  Object& pivots = model.AddChild("RayCastPivot");
  Object& side = pivots.AddChild("SideCenterL");
  Object& front = pivots.AddChild("FrontCenterObstacleR");
  side.SetLocalPosition({-1, 0, 0});
  front.SetLocalPosition({0, 0, 1});
  SensorRig::SetupRayCastPivot(pivots, {model, model.layer, hull.centre, hull.size / 2}, {});
  constexpr float kInset = 1.0f / 15;
  // The hull reaches from -1 to 1 in x, 0.1 to 1.1 in y and -2 to 2 in z. The side sensor is
  // expected 1/15 m inside its left face, the front one 1/15 m inside its front face.
  EXPECT_LT(Distance(side.Position(), {-1 + kInset, 1, -0.2f}), 1e-3f);
  EXPECT_LT(Distance(front.Position(), {0.25f, 1, 2 - kInset}), 1e-3f);
}

TEST_F(Authoring, LaysOutAndDeletesPathsByHand) {
  World& world = ground.GetWorld();
  auto& paths = world.Create("Paths").Add<QVAI_WaypointManager>();
  paths.showLogs = false;
  paths.qvaiWaypointInstances.resize(3);
  QVAI_WaypointInstance& track = paths.qvaiWaypointInstances[0];
  track.isLoop = false;
  // The first line creates 40 waypoints. The second adds its points to those same waypoints and
  // overwrites the speed entries, so both lists stay at 40.
  for (size_t line : {0u, 1u})
    for (size_t i = 0; i < 40; ++i) {
      const PathPoint point{{static_cast<float>(line), 0, 5 * static_cast<float>(i)}, {}};
      PathEdits::AddWaypoint(track, line, point);
      PathEdits::SetSingleWaypointSpeed(track, i, point);
    }
  ASSERT_EQ(track.qvaiWaypointNavigator.size(), 40u);
  EXPECT_EQ(track.qvaiWaypointSpeed.size(), 40u);
  std::vector<QVAICore_WPNavigatorValue>& points = track.qvaiWaypointNavigator[10].valuesList;
  // Moves the point's transform but not its preset position, which stays at 1 until the next call
  // copies it.
  points.at(1).transform.position.x = 6;
  PathEdits::WaypointNavigatorTransformToPresetPosition(paths, 0, 1);
  EXPECT_EQ(points[0].originalPostion.x, 0);
  EXPECT_EQ(points[1].originalPostion.x, 6);
  // From x = 6 back to the next point at x = 1, 5 m further on, a unit direction has x = -5 /
  // sqrt(50), about -0.71.
  EXPECT_LT(points[1].waypointRelativeDirectionNavigator.x, -0.5f);

  const Ref<Object> pitLane = world.Create("Pit lane");
  paths.qvaiWaypointInstances[1].isRaceTrack = false;
  paths.qvaiWaypointInstances[1].trInstanceContainer = pitLane;
  // Instance 1 isn't a race track, so it goes alone and takes its container with it. Deleting
  // instance 0 then clears the whole list.
  PathEdits::DeleteWaypointInstance(paths, 1);
  EXPECT_FALSE(pitLane);
  EXPECT_EQ(paths.qvaiWaypointInstances.size(), 2u);
  PathEdits::DeleteWaypointInstance(paths, 0);
  EXPECT_TRUE(paths.qvaiWaypointInstances.empty());
}

TEST_F(Authoring, RebuildsABodyFromBoxes) {
  Object& model = ground.GetWorld().Create("Model");
  model.layer = car.kit->layers->layerObstacle;
  model.Add<BoxCollider>().size = {1.9f, 0.4f, 4};
  const BodyScan scan{.centre = {},
                      .layerSize = {2, 0.5f, 4.4f},
                      .totalThickness = 0.5f,
                      .sliceThickness = 0.5f,
                      .slices = 4,
                      .rays = 10,
                      .vehicleLayer = model.layer};
  // The second scan has to replace the boxes of the first, not add another set.
  for (int again = 0; again < 2; ++again) scan.RayCheckHorizontalLayers(model, 0);
  ASSERT_EQ(model.Children().size(), 1u);
  const auto boxes = model.Find("Colliders 0")->FindAll<BoxCollider>(Search::Self);
  // The slices lie at x = -1, -0.5, 0 and 0.5, while the body ends at -0.95.
  ASSERT_EQ(boxes.size(), 3u);  // the first slice lies beside the body
  EXPECT_LT(Distance(boxes[0]->centre, {-0.5f, 0, 0}), 1e-3f);
  EXPECT_LT(Distance(boxes[0]->size, {0.5f, 0.5f, 4}), 1e-3f);
}

TEST_F(Authoring, IgnoresListIndicesOutOfRange) {
  std::vector<int> list = {1, 2, 3};
  SettingsEdits::Remove(list, 5);
  SettingsEdits::MoveUp(list, 0);
  SettingsEdits::MoveDown(list, 2);
  // Swaps the last two to give 1, 3, 2; removing the first then leaves 3, 2. The three calls
  // before it change nothing.
  SettingsEdits::MoveUp(list, 2);
  SettingsEdits::Remove(list, 0);
  EXPECT_THAT(list, testing::ElementsAre(3, 2));

  QVC_TireType wet;
  QVC_TireType copy;
  wet.targetPressure = 2.4f;
  wet.tireWeathers.resize(3);
  // The weathers are copied but the pressure isn't: the copy stays at 1.8, not 2.4.
  SettingsEdits::CopyTireTypeElement(wet, copy);
  EXPECT_EQ(copy.tireWeathers.size(), 3u);
  EXPECT_EQ(copy.targetPressure, 1.8f);
}

TEST_F(Authoring, LeansTwoWheelsIntoTheBend) {
  QTTWC_Core bike;
  Body& body = *car.vehicleRigidbody;
  body.velocity = {0, 0, 20};
  float torque = 0;
  for (int i = 0; i < 200; ++i) torque = bike.TwoWheelForces(body, settings, 10, true, 1);
  EXPECT_NEAR(bike.lean, settings.twoWheelsTorqueMaximumPitch, 1e-3f);
  // Divided by inertia and mass, the expected value doesn't depend on the car's weight: -100 *
  // 0.04 * 0.16 = -0.64.
  EXPECT_NEAR(torque / (body.Inertia().z * body.mass), -100 * 0.04f * 0.4f * 0.4f, 0.01f);
}

}  // namespace
}  // namespace vehicle_sim
