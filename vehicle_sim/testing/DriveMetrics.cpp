/*
 * Puts a car through a series of manoeuvres and gathers the results in one DriveMetrics. Measure
 * builds a new ProvingGround for each run, so speed, position and inputs do not carry over from
 * one run to the next. Functions that sample every frame hang a lambda on onStep and clear it
 * before they return, because it refers to their locals. Drops and slalom runs are merged by
 * maximum, so the worst case remains.
 */
#include "vehicle_sim/testing/DriveMetrics.hpp"

namespace vehicle_sim {

namespace {

void SprintAndStop(ProvingGround& ground, DriveMetrics& metrics) {
  const std::pair<float, float*> marks[] = {
      {96.56f, &metrics.timeTo60Mph}, {100, &metrics.timeTo100Kph}, {200, &metrics.timeTo200Kph}};
  float time = 0;
  ground.onStep = [&] {
    time += ground.frameTime;
    // A time below zero is still open, so a mark keeps the first frame that reaches it, to a
    // precision of one frame.
    for (const auto& [kph, seconds] : marks)
      if (*seconds < 0 && ground.Speed() >= kph) *seconds = time;
  };
  ground.pedals = 1;
  ground.Drive(45);  // short enough that the fastest car can still stop on the plane
  ground.onStep = {};
  metrics.topSpeed = ground.Speed();
  ground.pedals = -1;
  ground.DriveUntil([&] { return ground.Speed() < 100; });
  const Vec3 start = ground.Position();
  // With the pedals held at -1 the car reverses after it stops. The signed speed then drops below
  // zero, so a stop between two frames still ends the run.
  ground.DriveUntil([&] { return ground.ForwardSpeed() < 0.1f; });
  metrics.brakingDistance = Distance(start, ground.Position());
}

float Coast(ProvingGround& ground) {
  ground.Cruise(150);
  const float before = ground.Speed();
  ground.pedals = 0;
  ground.Drive(3);
  return before - ground.Speed();
}

/// Steady-state lateral acceleration at half lock (a skid pad test), in g.
float Grip(ProvingGround& ground, float kph) {
  ground.Cruise(kph);
  ground.steer = 0.5f;
  ground.Cruise(kph, 2);
  float sum = 0;
  float steps = 0;
  ground.onStep = [&] {
    const Body& body = *ground.Car().vehicleRigidbody;
    // Lateral acceleration is yaw rate times speed: 0.4 rad/s at 22.2 m/s is 8.9 m/s², or about
    // 0.9 g.
    sum += std::abs(body.angularVelocity.y) * body.velocity.Length() / 9.81f;
    ++steps;
  };
  // Cruise calls this sampler from its own step handler, so the speed is held while the samples
  // are taken.
  ground.Cruise(kph, 2);
  ground.onStep = {};
  ground.steer = 0;
  return sum / steps;
}

void Drop(ProvingGround& ground, float height, DriveMetrics& metrics) {
  Object& car = ground.Car().GetObject();
  const float rest = car.Position().y;
  car.SetPosition(car.Position() + Vec3::kUp * height);
  float fall = 0;
  float rise = 0;
  ground.onStep = [&] {
    const float speed = ground.Car().vehicleRigidbody->velocity.y;
    fall = std::min(fall, speed);
    rise = std::max(rise, speed);
  };
  ground.Drive(4);
  ground.onStep = {};
  // The fastest fall is negative, hence the sign: falling at 4 m/s and rising at 1 m/s gives 0.25.
  metrics.rebound = std::max(metrics.rebound, rise / -fall);
  metrics.restError = std::max(metrics.restError, std::abs(car.Position().y - rest));
}

void RecordSway(const Object& chassis, DriveMetrics& metrics) {
  const Vec3 turned = chassis.LocalRotation().EulerAngles();
  metrics.sway = std::max(metrics.sway, chassis.LocalPosition().Length());
  // DeltaAngle takes the short way round, so a turn given as 359 degrees counts as 1.
  for (float degrees : {turned.x, turned.y, turned.z})
    metrics.lean = std::max(metrics.lean, std::abs(DeltaAngle(0, degrees)));
}

/// Whether the car holds a ten-cone slalom at this speed, steered by pure pursuit.
bool PassesSlalom(ProvingGround& ground, float kph, DriveMetrics& metrics) {
  constexpr float kConeSpacing = 25;       // m
  constexpr float kAmplitude = 1.6f;       // m
  constexpr float kTolerance = 1;          // m
  constexpr float kWheelbase = 2.6f;       // m
  constexpr float kLookAheadTime = 0.65f;  // s
  ground.Cruise(kph, 1);
  const Object& car = ground.Car().GetObject();
  const Pose start = car.GetPose();
  // The line crosses zero every 25 m and swings 1.6 m to alternate sides between. The clamp fades
  // in the first swing, which reaches 0.8 m at 12.5 m, so the car isn't asked to turn sharply at
  // once.
  const auto line = [&](float z) { return kAmplitude * std::sin(z / kConeSpacing * kPi) * Clamp01(z / kConeSpacing); };
  bool missed = false;
  ground.onStep = [&] {
    const Vec3 position = start.ToLocal(ground.Position());
    missed |= std::abs(position.x - line(position.z)) > kTolerance;
    const float ahead = position.z + kLookAheadTime * ground.ForwardSpeed();
    const Vec3 aim = car.ToLocal(start.ToWorld({line(ahead), 0, ahead}));
    // The arc through the aim point has curvature 2x/d². With x = 1 m and d = 15 m the wheels need
    // about 1.3 degrees.
    const float angle = std::atan2(2 * kWheelbase * aim.x, aim.SquaredLength()) / kDegrees;
    ground.steer = std::clamp(2 * angle / ground.Car().currentMaximumSteeringAngle, -1.0f, 1.0f);
    if (ground.Car().trChassis) RecordSway(*ground.Car().trChassis, metrics);
  };
  ground.Cruise(kph, 11 * kConeSpacing / (kph / 3.6f));
  ground.onStep = {};
  return !missed;
}

}  // namespace

DriveMetrics DriveMetrics::Measure(Resources& resources, const ProvingGround::CarFactory& factory,
                                   const ComponentTypes& types) {
  const auto runManoeuvre = [&](const auto& manoeuvre) {
    ProvingGround ground(resources, factory, types);
    return manoeuvre(ground);
  };
  DriveMetrics metrics;
  runManoeuvre([&](ProvingGround& ground) { SprintAndStop(ground, metrics); });
  runManoeuvre([&](ProvingGround& ground) {
    metrics.grip80 = Grip(ground, 80);
    metrics.grip140 = Grip(ground, 140);
  });
  metrics.coast = runManoeuvre(Coast);
  for (float height : {0.3f, 0.6f, 1.2f, 2.5f})
    runManoeuvre([&](ProvingGround& ground) { Drop(ground, height, metrics); });
  // The first failure ends the search, so failing at 95 gives 90, and failing at 40 leaves 0. Sway
  // and lean include the failed run.
  for (float kph = 40; kph <= 150; kph += 5) {
    if (!runManoeuvre([&](ProvingGround& ground) { return PassesSlalom(ground, kph, metrics); })) break;
    metrics.slalom = kph;
  }
  return metrics;
}

}  // namespace vehicle_sim
