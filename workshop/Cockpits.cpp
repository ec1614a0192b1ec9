// Contact sheets of drivers and instruments in moving cars.
#include "engine/cli/CommandLine.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/Renderer.hpp"
#include "tests/Paddock.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/cameras/CameraMounts.hpp"
#include "workshop/Commands.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace vehicle_sim;  // NOLINT: used throughout

namespace {

/// One car on a track's first straight, and a camera that rides on it.
class CockpitStage {
 public:
  // The factory lambda holds references to paddock and name and the address of this stage, so all
  // three must stay in place for as long as the proving ground may call it.
  CockpitStage(tests::Paddock& paddock, Display& display, const std::string& name)
      : display_(display),
        ground_(
            paddock.Resources(), [&](World& world) -> QVC_Main& { return Build(paddock, name, world); },
            paddock.Types()) {}

  ProvingGround& Ground() { return ground_; }

  // Hangs the camera on the car's own first-person mount and takes over its field of view and near
  // plane. The mask clears one bit, that of the helmet's layer, which would otherwise be drawn
  // around the lens: were that layer 3, the mask would be 0xFFFFFFF7.
  Asset<Picture> FromSeat() {
    const auto& mount = *ground_.Car().GetObject().Find<vehicle_view::QVS_FirstPersonCamera>(Search::Children);
    camera_->GetObject().SetParent(&mount.GetObject(), Keep::None);
    camera_->fieldOfView = mount.fov;
    camera_->near = mount.cameraClippingPlanesNear;
    camera_->layers = ~(1u << ground_.Car().kit->layers->layerHelmet);
    return Capture(true);
  }

  /// Both points are in car space.
  Asset<Picture> From(const Vec3& position, const Vec3& target, float fieldOfView) {
    // The position is local to the car but LookAt takes a world point, hence ToWorld. The camera
    // has to be in place before it is aimed, since the direction depends on where it stands.
    Object& car = ground_.Car().GetObject();
    camera_->GetObject().SetParent(&car);
    camera_->GetObject().SetLocalPosition(position);
    camera_->GetObject().LookAt(car.ToWorld(target));
    camera_->fieldOfView = fieldOfView;
    // Brings back the helmet's layer, which FromSeat masks out on the same camera.
    camera_->layers = ~0u;
    return Capture(false);
  }

 private:
  QVC_Main& Build(tests::Paddock& paddock, const std::string& name, World& world) {
    constexpr size_t kStartWaypoint = 0;
    world.AddSystem<Renderer>(display_).SetQuality({1024, 4});
    Object& sun = world.Create("Sun");
    sun.SetRotation(Quat::Euler(48, -40, 0));
    sun.Add<Light>().kind = Light::Kind::Sun;
    paddock.Track("LevelMap_GreenLands")(world);
    camera_ = &world.Create("Camera").Add<Camera>();
    // Stays off between pictures; Capture enables it just for the moment of a shot, so the long
    // drives in between don't go through this camera.
    camera_->SetEnabled(false);
    const QVAI_WaypointInstance& path = world.Find<QVAI_WaypointManager>()->qvaiWaypointInstances.at(0);
    const auto& start = path.qvaiWaypointNavigator.at(kStartWaypoint).valuesList.at(0);
    QVC_Main& car = paddock.Car(world, name);
    car.GetObject().SetPositionAndRotation(start.originalPostion + Vec3::kUp * 0.1f, start.originalRotation);
    car.qvcCanvasSceneManager = {};  // steer by the proving ground's keys
    return car;
  }

  // Steps the simulation briefly with the camera on, then reads the display. The mirror cameras
  // run only for pictures from the seat, and both are switched off again before the next drive.
  Asset<Picture> Capture(bool isFromSeat) {
    ground_.Car().SetMirrorCameraStatus(isFromSeat);
    camera_->SetEnabled(true);
    ground_.Drive(0.04f);
    Asset<Picture> picture = display_.Capture();
    camera_->SetEnabled(false);
    ground_.Car().SetMirrorCameraStatus(false);
    return picture;
  }

  // ground_ must stay last. Build, which its factory calls, uses display_ and sets camera_; were
  // camera_ declared after it, its null initialiser would wipe out a pointer set during the
  // construction of ground_.
  Display& display_;
  Camera* camera_ = nullptr;
  ProvingGround ground_;
};

}  // namespace

// Each car gets a stage of its own, so nothing carries over from the one before. It yields three
// pictures, or nine with --angles (five of steering, three standard, one of the ragdoll), which
// fill one or three whole rows of the three-column sheet.
int DrawCockpits(Words words) {
  std::string out = "cockpits.png";
  std::vector<std::string> names;
  int width = 640;
  int height = 360;
  bool showsAngles = false;
  CommandLine line("./lab cockpit");
  line.AddArguments("CAR", "default: all", names);
  line.AddFlag("--angles", "also five steering angles and the ragdoll", showsAngles);
  line.Add({"--out", "FILE.png", "the contact sheet", CommandLine::Text(out)});
  line.Add({"--size", "WIDTHxHEIGHT", "of each image", CommandLine::Resolution(width, height)});
  line.ParseOrExit(words);
  tests::Paddock paddock;
  if (names.empty())
    for (const auto& row : paddock.Tables().Of<records::VehicleConfig>().List()) names.push_back(row.prefabname());

  const std::unique_ptr<Display> display = Display::Headless(width, height);
  std::vector<Asset<Picture>> shots;
  for (const std::string& name : names) {
    CockpitStage stage(paddock, *display, name);
    ProvingGround& ground = stage.Ground();
    const Vec3 chest = ground.Car().qvc_DriverJoint->LocalPosition() + Vec3{0, 0.4f, 0.15f};
    if (showsAngles) {
      for (const float steer : {-0.75f, -0.4f, 0.0f, 0.4f, 0.75f}) {
        // For -0.75 the axis becomes -0.5625, whose root has the size 0.75 again. Squaring loses
        // the sign, so copysign puts it back.
        ground.steer = std::copysign(steer * steer, steer);  // the controller takes the axis' square root
        ground.Drive(1.5f);
        shots.push_back(stage.FromSeat());
      }
      ground.steer = 0;
    }
    ground.pedals = 1;
    ground.Drive(3);
    shots.push_back(stage.FromSeat());
    shots.push_back(stage.From(chest + Vec3{-2.2f, 0.75f, 1.5f}, chest, 36));
    shots.push_back(stage.From({0, 2.1f, -5.6f}, {0, 0.7f, 0}, 42));
    if (!showsAngles) continue;
    ground.Cruise(10);
    ground.Car().DetachDriver();
    ground.pedals = 1;
    ground.Drive(2);
    // Once detached, the doll moves apart from the car. Its spine is therefore looked up after the
    // drive and converted to car space, which From expects.
    const Object& spine = *ground.Car().qvc_driver->Get<VehicleDriver>()->MiddleSpine();
    const Vec3 doll = ground.Car().GetObject().ToLocal(spine.Position());
    shots.push_back(stage.From(doll + Vec3{2, 1.5f, -2}, doll, 40));
  }
  WriteSheet(out, shots, 3);
  return 0;
}

}  // namespace workshop
