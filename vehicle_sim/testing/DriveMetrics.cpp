#include "vehicle_sim/testing/DriveMetrics.hpp"

namespace vehicle_sim {

namespace {

void SprintAndStop(ProvingGround& ground, DriveMetrics& figures) {
  const std::pair<float, float*> marks[] = {
      {96.56f, &figures.timeTo60Mph}, {100, &figures.timeTo100Kph}, {200, &figures.timeTo200Kph}};
  float time = 0;
  ground.onStep = [&] {
    time += ground.frameTime;
    for (const auto& [kph, seconds] : marks)
      if (*seconds < 0 && ground.Speed() >= kph) *seconds = time;
  };
  ground.pedals = 1;
  ground.Drive(45);  // the fastest cars still have room to stop
  ground.onStep = {};
  figures.topSpeed = ground.Speed();
  ground.pedals = -1;
  ground.DriveUntil([&] { return ground.Speed() < 100; });
  const Vec3 start = ground.Position();
  ground.DriveUntil([&] { return ground.ForwardSpeed() < 0.1f; });
  figures.brakingDistance = Distance(start, ground.Position());
}

float Coast(ProvingGround& ground) {
  ground.Cruise(150);
  const float before = ground.Speed();
  ground.pedals = 0;
  ground.Drive(3);
  return before - ground.Speed();
}

/// Of the bend that the car drives, in g.
float Grip(ProvingGround& ground, float kph) {
  ground.Cruise(kph);
  ground.steer = 0.5f;
  ground.Cruise(kph, 2);
  float sum = 0, steps = 0;
  ground.onStep = [&] {
    const Body& body = *ground.Car().vehicleRigidbody;
    sum += std::abs(body.angularVelocity.y) * body.velocity.Length() / 9.81f;
    ++steps;
  };
  ground.Cruise(kph, 2);
  ground.onStep = {};
  ground.steer = 0;
  return sum / steps;
}

void Drop(ProvingGround& ground, float height, DriveMetrics& figures) {
  Object& car = ground.Car().GetObject();
  const float rest = car.Position().y;
  car.SetPosition(car.Position() + Vec3::kUp * height);
  float fall = 0, rise = 0;
  ground.onStep = [&] {
    const float speed = ground.Car().vehicleRigidbody->velocity.y;
    fall = std::min(fall, speed);
    rise = std::max(rise, speed);
  };
  ground.Drive(4);
  ground.onStep = {};
  figures.rebound = std::max(figures.rebound, rise / -fall);
  figures.restError = std::max(figures.restError, std::abs(car.Position().y - rest));
}

void NoteSway(const Object& chassis, DriveMetrics& figures) {
  const Vec3 turned = chassis.LocalRotation().EulerAngles();
  figures.sway = std::max(figures.sway, chassis.LocalPosition().Length());
  for (float degrees : {turned.x, turned.y, turned.z})
    figures.lean = std::max(figures.lean, std::abs(DeltaAngle(0, degrees)));
}

/// Whether the car passes ten cones on alternate sides at this speed, with a driver who looks a little ahead.
bool PassesSlalom(ProvingGround& ground, float kph, DriveMetrics& figures) {
  constexpr float kGap = 25, kAside = 1.6f, kMiss = 1, kWheelbase = 2.6f;  // m
  constexpr float kLook = 0.65f;                                           // s
  ground.Cruise(kph, 1);
  const Object& car = ground.Car().GetObject();
  const Pose start = car.GetPose();
  const auto line = [&](float z) { return kAside * std::sin(z / kGap * kPi) * Clamp01(z / kGap); };
  bool missed = false;
  ground.onStep = [&] {
    const Vec3 place = start.ToLocal(ground.Position());
    missed |= std::abs(place.x - line(place.z)) > kMiss;
    const float ahead = place.z + kLook * ground.ForwardSpeed();
    const Vec3 aim = car.ToLocal(start.ToWorld({line(ahead), 0, ahead}));
    const float angle = std::atan2(2 * kWheelbase * aim.x, aim.SquaredLength()) / kDegrees;
    ground.steer = std::clamp(2 * angle / ground.Car().currentMaximumSteeringAngle, -1.0f, 1.0f);
    if (ground.Car().trChassis) NoteSway(*ground.Car().trChassis, figures);
  };
  ground.Cruise(kph, 11 * kGap / (kph / 3.6f));
  ground.onStep = {};
  return !missed;
}

}  // namespace

DriveMetrics DriveMetrics::Measure(Resources& resources, const ProvingGround::CarFactory& make,
                                   const ComponentTypes& types) {
  const auto onNewGround = [&](const auto& manoeuvre) {
    ProvingGround ground(resources, make, types);
    return manoeuvre(ground);
  };
  DriveMetrics figures;
  onNewGround([&](ProvingGround& ground) { SprintAndStop(ground, figures); });
  onNewGround([&](ProvingGround& ground) {
    figures.grip80 = Grip(ground, 80);
    figures.grip140 = Grip(ground, 140);
  });
  figures.coast = onNewGround(Coast);
  for (float height : {0.3f, 0.6f, 1.2f, 2.5f})
    onNewGround([&](ProvingGround& ground) { Drop(ground, height, figures); });
  for (float kph = 40; kph <= 150; kph += 5) {
    if (!onNewGround([&](ProvingGround& ground) { return PassesSlalom(ground, kph, figures); })) break;
    figures.slalom = kph;
  }
  return figures;
}

}  // namespace vehicle_sim
