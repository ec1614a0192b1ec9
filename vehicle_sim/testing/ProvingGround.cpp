/*
 * Steps a world with one car and plays the part of its input devices. Driving goes through
 * DriveUntil, which runs a frame, then onStep, then the condition. Inputs set in onStep therefore
 * act from the next frame. The constructor lets the car settle for two seconds before handing it
 * over.
 */
#include "vehicle_sim/testing/ProvingGround.hpp"

#include "vehicle_sim/VehicleTypes.hpp"

namespace vehicle_sim {

const ComponentTypes& ProvingGround::Types() {
  // Never deleted, so the types stay valid even while other static objects are destroyed at exit.
  static const ComponentTypes& types = *[] {
    auto* created = new ComponentTypes;
    engine::Physics::AddTypes(*created);
    AddVehicleTypes(*created);
    return created;
  }();
  return types;
}

ProvingGround::ProvingGround(Resources& resources, const CarFactory& factory, const ComponentTypes& types)
    : world_(types) {
  constexpr float kHalf = 5000;  // m
  world_.Provide(resources);
  world_.Provide(static_cast<VehicleDevices&>(*this));
  const std::string rules = "Assets/Physics";
  world_.AddSystem<engine::Physics>(world_,
                                    resources.Has<PhysicsRules>(rules) ? resources.Load<PhysicsRules>(rules) : nullptr);
  auto& ground = world_.Create("Ground").Add<BoxCollider>();
  // Ten metres thick and centred at -5, so the surface lies at height 0.
  ground.centre = {0, -5, 0};
  ground.size = {2 * kHalf, 10, 2 * kHalf};
  ground.material = "Asphalt";
  car_ = &factory(world_);
  Drive(2);
}

float ProvingGround::ForwardSpeed() const {
  return Dot(car_->vehicleRigidbody->velocity, car_->GetObject().Forward());
}

float ProvingGround::Axis(const std::string& name) const {
  if (name == "Vertical") return pedals;
  if (name == "Jump") return handbrake;
  // Squares the steering but keeps its sign: -0.5 becomes -0.25. Unknown axes read 0.
  return name == "Horizontal" ? steer * std::abs(steer) : 0;
}

void ProvingGround::Drive(float seconds) {
  DriveUntil([] { return false; }, seconds);
}

float ProvingGround::DriveUntil(const std::function<bool()>& condition, float timeout) {
  for (float passed = 0; passed < timeout - frameTime / 2; passed += frameTime) {
    world_.Frame(frameTime);
    if (onStep) onStep();
    if (condition()) return passed + frameTime;
  }
  return -1;
}

void ProvingGround::Cruise(float kph, float seconds) {
  const std::function<void()> before = std::exchange(onStep, {});
  onStep = [&] {
    if (before) before();
    // Full throttle from 5 km/h too slow, strongest braking from 3 km/h too fast. This overwrites
    // pedals set by the earlier handler, and the last value stays after Cruise returns.
    pedals = std::clamp((kph - Speed()) * 0.2f, -0.6f, 1.0f);
  };
  DriveUntil([&] { return std::abs(Speed() - kph) < 1; });
  if (seconds > 0) Drive(seconds);
  onStep = before;
}

}  // namespace vehicle_sim
