#include "vehicle_sim/testing/ProvingGround.hpp"

#include "engine/physics/MeshCollider.hpp"
#include "vehicle_sim/VehicleTypes.hpp"

namespace vehicle_sim {

namespace {

const ComponentTypes& Types() {
  static const ComponentTypes& types = *[] {
    auto* made = new ComponentTypes;
    engine::Physics::AddTypes(*made);
    AddVehicleTypes(*made);
    return made;
  }();
  return types;
}

}  // namespace

ProvingGround::ProvingGround(Resources& resources, const std::function<QVC_Main&(World&)>& make) : world_(Types()) {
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

/// Whether the car, steered towards one gate after the other, passes ten of them at this speed.
bool PassesSlalom(ProvingGround& ground, float kph) {
  constexpr float kGap = 18, kAside = 1.5f, kMiss = 0.8f;  // m
  ground.steer = 0;
  ground.Cruise(kph, 1);
  const Pose start = ground.Car().GetObject().GetPose();
  int gate = 1;
  bool missed = false;
  ground.onStep = [&] {
    const Vec3 place = start.ToLocal(ground.Place());
    const float side = gate % 2 ? kAside : -kAside;
    const auto at = static_cast<float>(gate) * kGap;
    if (place.z >= at) {
      missed |= std::abs(place.x - side) > kMiss;
      ++gate;
    }
    const Vec3 aim = ground.Car().GetObject().ToLocal(start.ToWorld({side, 0, std::max(at, place.z + 4)}));
    ground.steer = std::clamp(std::atan2(aim.x, aim.z) * 5, -1.0f, 1.0f);
  };
  ground.Cruise(kph, 11 * kGap / (kph / 3.6f));
  ground.onStep = {};
  ground.steer = 0;
  return !missed && gate > 10;
}

}  // namespace

DriveFigures DriveFigures::Measure(Resources& resources, const std::function<QVC_Main&(World&)>& make) {
  DriveFigures figures;
  {
    ProvingGround ground(resources, make);
    ground.pedals = 1;
    figures.to100 = ground.DriveUntil([&] { return ground.Speed() >= 100; });
    const float from100 = ground.DriveUntil([&] { return ground.Speed() >= 200; });
    if (figures.to100 > 0 && from100 > 0) figures.to200 = figures.to100 + from100;
    ground.Drive(30);
    figures.topSpeed = ground.Speed();
    ground.Cruise(100, 1);
    ground.pedals = -1;
    const Vec3 start = ground.Place();
    ground.DriveUntil([&] { return ground.Speed() < 0.5f; });
    figures.brake100 = Distance(start, ground.Place());
  }
  {
    ProvingGround ground(resources, make);
    figures.grip80 = Grip(ground, 80);
    figures.grip140 = Grip(ground, 140);
  }
  for (float height : {0.3f, 0.6f, 1.2f, 2.5f}) {
    ProvingGround ground(resources, make);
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
    ProvingGround ground(resources, make);
    if (!PassesSlalom(ground, kph)) break;
    figures.slalom = kph;
  }
  return figures;
}

}  // namespace vehicle_sim
