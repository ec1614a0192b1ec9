/*
 * Stages a car's visual effects on a track and collects pictures of them in one contact sheet.
 * Stunts owns the display and the proving ground; it places the car, feeds it scripted inputs and
 * moves a chase camera with it. EffectShots is the script: it calls Begin to place the car, Drive
 * to bring an effect about, and Shoot to take the picture. One car and one world serve all the
 * scenes, so a setting changed in one scene holds in the next unless it is set back.
 */
#include <cstdio>

#include "engine/physics/Body.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/Particles.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/Sky.hpp"
#include "tests/Paddock.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "workshop/Commands.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT
using vehicle_sim::ProvingGround;
using vehicle_sim::QVC_Main;

namespace {

/// A car on a track, with scripted inputs and a chase camera.
class Stunts {
 public:
  Stunts(tests::Paddock& paddock, const std::string& track, const std::string& car, int width, int height)
      : display_(Display::Headless(width, height)),
        ground_(
            paddock.Resources(), [&](World& world) -> QVC_Main& { return Build(paddock, track, car, world); },
            paddock.Types()) {}

  /// Places the car on the lap at a speed, and lets it settle.
  void Begin(float metres, float lateralOffset, float kph) {
    Object& car = ground_.Car().GetObject();
    const auto& points = path_->qvaiWaypointNavigator;
    // The index assumes waypoints 5 m apart, so 60 m is number 12; the remainder wraps distances
    // beyond the lap. The offset below is turned by the waypoint's rotation, so it runs across the
    // road whichever way that points.
    const auto& point = points[static_cast<size_t>(metres / 5) % points.size()].valuesList[0];
    car.SetPositionAndRotation(point.originalPostion + point.originalRotation * Vec3{lateralOffset, 0.1f, 0},
                               point.originalRotation);
    Body& body = *ground_.Car().vehicleRigidbody;
    // From km/h to m/s: 90 becomes 25. The spin is cleared too, since the last stunt may have left
    // the car turning.
    body.velocity = car.Forward() * (kph / 3.6f);
    body.angularVelocity = {};
    ground_.pedals = 0;
    ground_.steer = 0;
    ground_.handbrake = 0;
    // Moves the chase camera's anchor along with the car; otherwise it would start from where the
    // last stunt ended.
    cameraPosition_ = car.Position() - car.Forward() * 7;
    ground_.Drive(0.5f);
  }
  void Drive(float seconds, float pedals, float steer = 0, float handbrake = 0) {
    ground_.pedals = pedals;
    ground_.steer = steer;
    ground_.handbrake = handbrake;
    // The camera has to be moved at every step, as its place depends on its previous one. The hook
    // is taken off afterwards, but the inputs stay, so the short step in Shoot still runs with
    // them.
    ground_.onStep = [this] { UpdateCamera(); };
    ground_.Drive(seconds);
    ground_.onStep = {};
  }
  /// From the chase camera, or from a position in the car's local space.
  Asset<Picture> Shoot(const Vec3* from = nullptr) {
    const Object& car = ground_.Car().GetObject();
    // Without a position the camera stays where it was last put. A shot from the chase camera must
    // therefore follow a Drive, not come straight after one from a given position.
    if (from) {
      camera_->SetPosition(car.ToWorld(*from));
      camera_->LookAt(car.ToWorld({0, 0.5f, 0}));
    }
    camera_->Get<Camera>()->SetEnabled(true);
    ground_.Drive(0.02f);
    Asset<Picture> picture = display_->Capture();
    camera_->Get<Camera>()->SetEnabled(false);
    return picture;
  }
  /// Drives into the barrier at an angle.
  void Hit(float degrees) {
    Begin(60, 9, 110);
    Car().GetObject().SetRotation(Car().GetObject().Rotation() * Quat::Euler(0, degrees, 0));
    // Begin set the car moving along the road, so after the turn the velocity must be set again
    // along the new heading, here at 35 m/s or 126 km/h.
    Car().vehicleRigidbody->velocity = Car().GetObject().Forward() * 35;
    ground_.onStep = [this] { UpdateCamera(); };
    // Stops as soon as one of the car's contact effects is playing, so the picture is taken at the
    // impact. The hook is set by hand above because this doesn't go through Stunts::Drive, which
    // replaces and then clears it.
    ground_.DriveUntil(
        [&] {
          return std::any_of(Car().contactParticlesList.begin(), Car().contactParticlesList.end(),
                             [](const Ref<Object>& effect) { return effect->Get<Particles>()->IsPlaying(); });
        },
        2);
    Drive(0.2f, 1, 0.2f);
  }
  // Nothing turns the day back on, so scenes in daylight have to be shot before this is called.
  void MakeNight() {
    World& world = ground_.GetWorld();
    world.Find<Light>()->intensity = 0.06f;
    Sky& sky = world.Create("Night").Add<Sky>();
    sky.brightness = 0.05f;
    sky.clouds = 0;
  }
  QVC_Main& Car() { return ground_.Car(); }

 private:
  QVC_Main& Build(tests::Paddock& paddock, const std::string& track, const std::string& name, World& world) {
    world.AddSystem<Renderer>(*display_).SetQuality({1024, 4});
    Object& sun = world.Create("Sun");
    sun.SetRotation(Quat::Euler(48, -40, 0));
    sun.Add<Light>().kind = Light::Kind::Sun;
    paddock.Track(track)(world);
    path_ = &world.Find<vehicle_sim::QVAI_WaypointManager>()->qvaiWaypointInstances.at(0);
    camera_ = &world.Create("QVS Camera");
    camera_->tag = "MainCamera";
    camera_->Add<Camera>().fieldOfView = 55;
    camera_->Get<Camera>()->SetEnabled(false);
    QVC_Main& car = paddock.Car(world, name);
    car.qvcVS.useNOS = true;
    car.qvcCanvasSceneManager = {};  // it listens to keys, not to the track's touch controls
    return car;
  }
  void UpdateCamera() {
    const Object& car = ground_.Car().GetObject();
    // The camera trails along the line from its last place to the car, not behind the car's nose,
    // so a sliding car is seen partly from the side. With the anchor at z = 0 and the car at z =
    // 10, the anchor moves to 3.8, which is 6.2 m behind. Height is left out, so slopes don't
    // change the distance.
    Vec3 behind = car.Position() - cameraPosition_;
    behind.y = 0;
    cameraPosition_ = car.Position() - behind.Normalized() * 6.2f;
    camera_->SetPosition(cameraPosition_ + Vec3{0, 2.1f, 0});
    camera_->LookAt(car.Position() + Vec3{0, 0.9f, 0});
  }

  // The order matters. Build, which the factory of ground_ calls, draws to display_ and sets path_
  // and camera_, so these must be initialised first. Members are destroyed in reverse, so the
  // world with its renderer goes before the display it uses.
  std::unique_ptr<Display> display_;
  const vehicle_sim::QVAI_WaypointInstance* path_ = nullptr;
  Object* camera_ = nullptr;
  Vec3 cameraPosition_;
  ProvingGround ground_;
};

/// The contact sheet: one stunt after another, each shot from the chase camera or from beside the car.
class EffectShots {
 public:
  explicit EffectShots(Stunts& stunts) : stunts_(stunts) {}

  // Night comes last because it can't be undone. The pictures are moved out, so this is to be
  // called once; there are 17 of them (3, 5, 3, 3 and 3), which leaves two in the last row of
  // three.
  std::vector<Asset<Picture>> TakeAll() {
    Lights();
    SmokeAndSkidMarks();
    Flames();
    Crashes();
    Night();
    return std::move(shots_);
  }

 private:
  static constexpr float kNearMiddle = 2.5f;  ///< m from the middle of the road
  static constexpr float kOnGrass = 9;

  void Shoot(const Vec3* from = nullptr) { shots_.push_back(stunts_.Shoot(from)); }
  // Passing the address is fine even for a temporary: it lives until the call ends, and
  // Stunts::Shoot doesn't keep it.
  void ShootFrom(const Vec3& place) { Shoot(&place); }

  void Lights() {
    stunts_.Begin(60, kNearMiddle, 100);
    stunts_.Drive(1, 0.5f);
    Shoot();
    stunts_.Drive(0.5f, -1);  // brakes
    Shoot();
    // The pedal is the same as in the braking shot; it is the start from standstill that makes the
    // car reverse.
    stunts_.Begin(60, kNearMiddle, 0);
    stunts_.Drive(2, -1);  // reverses
    Shoot();
  }
  void SmokeAndSkidMarks() {
    stunts_.Begin(60, 3, 95);
    stunts_.Drive(0.9f, 0.3f, 1, 1);
    Shoot();
    stunts_.Drive(0.7f, 1, 0.6f, 1);
    Shoot();
    ShootFrom({3, 5, -11});
    stunts_.Begin(60, kOnGrass, 80);
    stunts_.Drive(1, 0.8f, 0.1f);
    Shoot();
    ShootFrom(kSide);
  }
  void Flames() {
    stunts_.Begin(60, kNearMiddle, 90);
    // Pressed only after Begin, so the half second of settling passes without it, and released
    // before the next start, which shows the exhaust of a car pulling away without it.
    stunts_.Car().qvcVS.nosPressed = true;
    stunts_.Drive(0.8f, 1);
    Shoot();
    ShootFrom(kExhaust);
    stunts_.Car().qvcVS.nosPressed = false;
    stunts_.Begin(60, kNearMiddle, 0);
    stunts_.Drive(0.8f, 1);
    ShootFrom(kExhaust);
  }
  void Crashes() {
    stunts_.Hit(12);
    Shoot();
    ShootFrom(kSide);
    // Switched on between the two crashes, so the first, at a shallow 12 degrees, runs without
    // deformation and the steep one at 75 degrees with it.
    stunts_.Car().qvcVS.enableVehicleDeformation = true;
    stunts_.Hit(75);
    ShootFrom({0.8f, 2, 4.6f});
  }
  void Night() {
    stunts_.MakeNight();
    stunts_.Begin(60, kNearMiddle, 80);
    stunts_.Car().ButtonLightsPressed();
    stunts_.Car().ButtonLightsPressed();
    stunts_.Drive(0.8f, 0.4f);
    Shoot();
    stunts_.Drive(0.3f, -1);
    Shoot();
    ShootFrom({-3.4f, 1.1f, 6.5f});
  }

  static constexpr Vec3 kSide{5.5f, 1.6f, -4};
  static constexpr Vec3 kExhaust{1.2f, 0.9f, -4.5f};

  Stunts& stunts_;
  std::vector<Asset<Picture>> shots_;
};

}  // namespace

/// Renders a contact sheet of all vehicle effects.
int DrawEffects(Words words) {
  const std::string track = "LevelMap_GreenLands";
  std::string out = "effects.png";
  std::string car = "Torvane_GT";
  int width = 960;
  int height = 540;
  CommandLine line("./lab effects");
  line.AddArgument("CAR", "default: " + car, CommandLine::Text(car));
  line.Add({"--out", "FILE.png", "the contact sheet", CommandLine::Text(out)});
  line.Add({"--size", "WIDTHxHEIGHT", "of each image", CommandLine::Resolution(width, height)});
  line.ParseOrExit(words);
  tests::Paddock paddock;
  Stunts stunts(paddock, track, car, width, height);
  WriteSheet(out, EffectShots(stunts).TakeAll(), 3);
  return 0;
}

}  // namespace workshop
