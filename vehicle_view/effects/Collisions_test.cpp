/*
 * Drives a car into a wall, a kerb or another car and checks the sound played, the hit counters
 * and the report to the game. A second test feeds a hand-made contact straight to the response, to
 * check the push-out and the spin damping. The Crash fixture builds the track, the car and the
 * obstacle, and its recorder stands in for audio and game.
 */
#include <gmock/gmock.h>

#include "vehicle_sim/controller/CollisionResponse.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/testing/Content.hpp"
#include "vehicle_view/testing/Recorder.hpp"

namespace vehicle_view {
namespace {

enum class Target { Wall, Kerb, Car };

/// A coasting car about to hit something head-on.
struct Crash {
  Crash(Target target, float kph) {
    EXPECT_EQ(FirstClip("Vehicle/Tyre/Bump"), "") << "on being set down";
    if (kph > 0) ground.Cruise(kph, 1);
    ground.pedals = 0;
    // One metre in front of the car's nose, as the extents are half sizes. The obstacles below are
    // shifted by half their own length so that their near face lies here.
    const Vec3 ahead = ground.Position() + Vec3::kForward * (car.vehicleExtents.z + 1);
    if (target == Target::Car) {
      QVC_Main& other = Content::Get().Make(ground.GetWorld(), "Torvane_GT");
      other.isPlayer = false;
      // Keeps the struck car's own collision sounds out of the recording.
      other.qvcVS.vehicleCollisionsSoundOn = false;
      other.GetObject().SetPosition(ahead + Vec3::kForward * other.vehicleExtents.z);
    } else {
      const bool isWall = target == Target::Wall;
      Object& object = ground.GetWorld().Create("Obstacle");
      object.layer = isWall ? car.kit->layers->layerObstacle : car.kit->layers->layerCurb;
      object.SetPosition({0, 0, ahead.z + 0.5f});
      auto& box = object.Add<BoxCollider>();
      // Centred on the ground, so the wall rises 3 m and the kerb just 5 cm.
      box.size = {20, isWall ? 6 : 0.1f, 1};
      box.material = isWall ? "Barrier" : "Curb";
    }
    // Drops what was heard during the run-up, so that FirstClip finds sounds of the crash.
    recorder.heard.clear();
  }
  QVC_Main& Build(World& world) {
    world.Provide(static_cast<VehicleAudio&>(recorder));
    world.Provide(static_cast<RaceGame&>(recorder));
    return Content::Get().Make(world, "Torvane_GT");
  }
  std::string FirstClip(const std::string& prefix) const {
    const auto found =
        std::ranges::find_if(recorder.heard, [&](const std::string& clip) { return clip.starts_with(prefix); });
    return found == recorder.heard.end() ? "" : *found;
  }

  // Must be declared before `ground`, whose construction calls Build, which hands this recorder to
  // the world. The references to the car and its response need `ground` in turn.
  Recorder recorder;
  ProvingGround ground{Content::Get().resources, [this](World& world) -> QVC_Main& { return Build(world); },
                       Content::Get().types};
  QVC_Main& car = ground.Car();
  CollisionResponse& response = *car.GetObject().Get<CollisionResponse>();
};

TEST(Collisions, PlayTheClipOfTheirSpeedAndAreCountedByKind) {
  // The clip's number is 1 + 0.24 per m/s, up to 6.
  for (const auto& [kph, clip] :
       {std::pair{10.0f, "Vehicle/Impact1"}, {50, "Vehicle/Impact4"}, {100, "Vehicle/Impact6"}})
    for (const Target target : {Target::Wall, Target::Kerb, Target::Car}) {
      SCOPED_TRACE(testing::Message() << kph << " km/h, target " << static_cast<int>(target));
      Crash crash(target, kph);
      // Long enough for the slowest case: 10 km/h is 2.8 m/s, which covers the metre in about 0.4
      // s. Its clip number is 1 + 0.67, cut to 1; 50 km/h gives 4.3, cut to 4, and 100 km/h would
      // give 7.7 but stops at 6.
      crash.ground.Drive(1.5f);
      const bool hitsBody = target != Target::Kerb;  // only the tyres touch a kerb
      EXPECT_EQ(crash.FirstClip("Vehicle/Impact"), hitsBody ? clip : "");
      EXPECT_EQ(crash.response.numHitObstacle > 0, target == Target::Wall);
      EXPECT_EQ(crash.response.numHitVehicle > 0, target == Target::Car);
      EXPECT_EQ(crash.recorder.collisions > 0, hitsBody);
      if (!hitsBody) {
        EXPECT_NE(crash.FirstClip("Vehicle/Tyre/Bump"), "");
      }
    }
}

TEST(Collisions, PushTheCarOutAndDampItsSpinWhenAskedTo) {
  Crash crash(Target::Wall, 0);
  Body& body = *crash.car.vehicleRigidbody;
  auto* wall = crash.ground.GetWorld().Find("Obstacle")->Get<BoxCollider>();
  // The contact lies 2 m ahead of the centre of mass, faces back at the car and overlaps by 0.1 m,
  // which is the distance the car should be moved back.
  const ContactPoint point{body.WorldCentreOfMass() + Vec3{0, 0, 2}, {0, 0, -1}, -0.1f, 0, nullptr, wall};
  const float start = crash.ground.Position().z;
  // Off comes first, since it leaves the car at `start`; the position isn't reset between the two
  // rounds, whereas the spin is.
  for (const bool isOn : {false, true}) {
    crash.car.qvcVS.fixColliderPenetration = crash.car.qvcVS.reduceAngularVelocityAfterImpact = isOn;
    body.angularVelocity = {0, 4, 0};
    crash.response.ContactStay({{&point, 1}, wall, {0, 0, -5}});
    EXPECT_NEAR(crash.ground.Position().z - start, isOn ? -0.1f : 0, 1e-4f);
    EXPECT_FLOAT_EQ(body.angularVelocity.y, isOn ? 3.5f : 4);
  }
}

}  // namespace
}  // namespace vehicle_view
