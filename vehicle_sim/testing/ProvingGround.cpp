#include "vehicle_sim/testing/ProvingGround.hpp"

#include "engine/physics/MeshCollider.hpp"
#include "vehicle_sim/VehicleTypes.hpp"

namespace vehicle_sim {

const ComponentTypes& ProvingGround::Types() {
  static const ComponentTypes& types = *[] {
    auto* made = new ComponentTypes;
    engine::Physics::AddTypes(*made);
    AddVehicleTypes(*made);
    return made;
  }();
  return types;
}

ProvingGround::ProvingGround(Resources& resources, const Make& make, const ComponentTypes& types) : world_(types) {
  constexpr float kHalf = 5000;  // m
  world_.Provide(resources);
  world_.Provide(static_cast<VehicleDevices&>(*this));
  const std::string rules = "Assets/Physics";
  world_.AddSystem<engine::Physics>(world_,
                                    resources.Has<PhysicsRules>(rules) ? resources.Load<PhysicsRules>(rules) : nullptr);
  auto& ground = world_.Create("Ground").Add<BoxCollider>();
  ground.centre = {0, -5, 0};
  ground.size = {2 * kHalf, 10, 2 * kHalf};
  ground.material = "Asphalt";
  car_ = &make(world_);
  Drive(2);
}

float ProvingGround::SpeedAhead() const {
  return Dot(car_->vehicleRigidbody->velocity, car_->GetObject().Forward());
}

float ProvingGround::Axis(const std::string& name) const {
  if (name == "Vertical") return pedals;
  if (name == "Jump") return handbrake;
  return name == "Horizontal" ? steer * std::abs(steer) : 0;
}

void ProvingGround::Drive(float seconds) {
  DriveUntil([] { return false; }, seconds);
}

float ProvingGround::DriveUntil(const std::function<bool()>& condition, float most) {
  constexpr float kStep = 0.02f;
  for (float passed = 0; passed < most - kStep / 2; passed += kStep) {
    world_.Frame(kStep);
    if (onStep) onStep();
    if (condition()) return passed + kStep;
  }
  return -1;
}

void ProvingGround::Cruise(float kph, float seconds) {
  const std::function<void()> before = std::exchange(onStep, {});
  onStep = [&] {
    if (before) before();
    pedals = std::clamp((kph - Speed()) * 0.2f, -0.6f, 1.0f);
  };
  DriveUntil([&] { return std::abs(Speed() - kph) < 1; });
  if (seconds > 0) Drive(seconds);
  onStep = before;
}

namespace {

constexpr float kWheelbase = 2.6f;  // m, as the driver takes it

/// Of the bend that the car drives, in g.
float Grip(ProvingGround& ground, float kph) {
  ground.steer = 0;
  ground.Cruise(kph);
  ground.steer = 0.5f;
  ground.Cruise(kph, 2);
  float sum = 0;
  int steps = 0;
  ground.onStep = [&] {
    const Body& body = *ground.Car().vehicleRigidbody;
    sum += std::abs(body.angularVelocity.y) * body.velocity.Length() / 9.81f;
    ++steps;
  };
  ground.Cruise(kph, 2);
  ground.onStep = {};
  ground.steer = 0;
  return sum / static_cast<float>(steps);
}

/// Whether the car gets through ten gates of a slalom at this speed, with a driver who looks a little ahead.
bool PassesSlalom(ProvingGround& ground, float kph) {
  constexpr float kGap = 25, kAside = 1.6f, kMiss = 1, kLook = 0.65f;  // m, s
  ground.steer = 0;
  ground.Cruise(kph, 1);
  const Pose start = ground.Car().GetObject().GetPose();
  bool missed = false;
  ground.onStep = [&] {
    const auto line = [&](float z) { return kAside * std::sin(z / kGap * kPi) * Clamp01(z / kGap); };
    const Vec3 place = start.ToLocal(ground.Place());
    missed |= std::abs(place.x - line(place.z)) > kMiss;
    const float ahead = place.z + kLook * ground.SpeedAhead();
    const Vec3 aim = ground.Car().GetObject().ToLocal(start.ToWorld({line(ahead), 0, ahead}));
    const float angle = std::atan2(2 * kWheelbase * aim.x, aim.SquaredLength()) / kDegrees;
    ground.steer = std::clamp(2 * angle / ground.Car().currentMaximumSteeringAngle, -1.0f, 1.0f);
  };
  ground.Cruise(kph, 11 * kGap / (kph / 3.6f));
  ground.onStep = {};
  ground.steer = 0;
  return !missed;
}

}  // namespace

DriveFigures DriveFigures::Measure(Resources& resources, const ProvingGround::Make& make, const ComponentTypes& types) {
  DriveFigures figures;
  {
    ProvingGround ground(resources, make, types);
    ground.pedals = 1;
    figures.to100 = ground.DriveUntil([&] { return ground.Speed() >= 100; });
    const float from100 = ground.DriveUntil([&] { return ground.Speed() >= 200; });
    if (figures.to100 > 0 && from100 > 0) figures.to200 = figures.to100 + from100;
    ground.Drive(30);
    figures.topSpeed = ground.Speed();
    ground.pedals = -1;
    ground.DriveUntil([&] { return ground.Speed() < 100; });
    const Vec3 start = ground.Place();
    ground.DriveUntil([&] { return ground.SpeedAhead() < 0.1f; });
    figures.brake100 = Distance(start, ground.Place());
  }
  {
    ProvingGround ground(resources, make, types);
    figures.grip80 = Grip(ground, 80);
    figures.grip140 = Grip(ground, 140);
  }
  for (float height : {0.3f, 0.6f, 1.2f, 2.5f}) {
    ProvingGround ground(resources, make, types);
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
    figures.rebound = std::max(figures.rebound, rise / -fall);
    figures.restError = std::max(figures.restError, std::abs(car.Position().y - rest));
  }
  for (float kph = 40; kph <= 150; kph += 5) {
    ProvingGround ground(resources, make, types);
    if (!PassesSlalom(ground, kph)) break;
    figures.slalom = kph;
  }
  return figures;
}

}  // namespace vehicle_sim
