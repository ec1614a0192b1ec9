#include "engine/physics/Physics.hpp"

#include <benchmark/benchmark.h>

#include <chrono>

#include "benchmarks/TestTrack.hpp"
#include "engine/crypto/Crypto.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/physics/Body.hpp"

namespace {

using namespace engine;  // NOLINT

constexpr int kMaxWheelRays = 22;
constexpr int kSensorRays = 20;

/// Simple raycast vehicles that follow the track and cast as many rays as real cars: four wheels and the AI's sensors.
class Race {
 public:
  Race(int cars, size_t wheelRays) : track_(world_), wheelRays_(wheelRays) {
    for (int i = 0; i < cars; ++i) {
      const int segment = 20 + i / 2 * 12;
      const float lane = i % 2 ? 3.0f : -3.0f;
      Object& object = world_.Create("Car");
      object.SetPositionAndRotation(TestTrack::Position(segment, lane) + Vec3{0, 0.6f, 0},
                                    TestTrack::Rotation(segment));
      Body& body = object.Add<Body>();
      body.mass = 1300;
      body.continuous = true;
      for (float z : {-1.3f, 0.0f, 1.3f}) {
        auto& hull = object.AddChild("Hull").Add<BoxCollider>();
        hull.size = {1.8f, z == 0 ? 1.0f : 0.6f, 1.5f};
        hull.centre = {0, z == 0 ? 0.2f : 0.0f, z};
      }
      object.AddChild("Sensed").Add<BoxCollider>().trigger = true;
      cars_.push_back({&body, lane, segment, 0});
    }
    for (int i = 0; i < 24; ++i) {
      Object& gate = world_.Create("Gate");
      gate.SetPosition(TestTrack::Position(i * TestTrack::kSegments / 24 + 60, 0));
      auto& trigger = gate.Add<BoxCollider>();
      trigger.trigger = true;
      trigger.size = {20, 4, 2};
    }
    for (int i = 0; i < 100; ++i) Step();
    rayTime_ = 0;
  }

  void Step() {
    const auto start = std::chrono::steady_clock::now();
    for (Car& car : cars_) Drive(car);
    rayTime_ += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    world_.Frame(0.02f);
  }
  double RayTime() const { return rayTime_; }
  /// A hash of all poses: the same build must reproduce it bit for bit.
  std::string StateHash() const {
    std::string bytes;
    for (const Car& car : cars_)
      bytes.append(reinterpret_cast<const char*>(&car.body->GetObject().GetPose()), sizeof(Pose));
    return Md5(bytes).substr(0, 8);
  }

 private:
  struct Car {
    Body* body;
    float lane;
    int segment;
    float steer;
  };

  void Drive(Car& car) {
    const Object& object = car.body->GetObject();
    const Vec3 right = object.Right();
    const Vec3 up = object.Up();
    const Vec3 forward = object.Forward();
    const float speed = Dot(car.body->velocity, forward);
    float nearest = 60;
    for (int i = 0; i < kSensorRays; ++i) {
      const float angle = static_cast<float>(i - kSensorRays / 2) * 0.09f;
      const Ray ray{object.ToWorld({0, 0.1f, 2.2f}), forward * std::cos(angle) + right * std::sin(angle),
                    5 + 55.0f * static_cast<float>(i * 7 % 20) / 19};
      const RayHit hit = physics_.Cast(ray, {.triggers = i % 10 < 3, .ignore = car.body});
      if (hit && hit.collider->GetBody() && std::abs(angle) < 0.1f) nearest = std::min(nearest, hit.distance);
    }
    while (Dot(TestTrack::Position(car.segment, 0) - object.Position(), forward) < 0)
      car.segment = (car.segment + 1) % TestTrack::kSegments;
    const Vec3 aim = object.ToLocal(TestTrack::Position(car.segment + 10 + TruncateToInt(speed * 0.6f), car.lane));
    car.steer = std::clamp(std::atan2(aim.x, aim.z) * 1.2f, -0.4f, 0.4f);
    const float drive = std::clamp(((nearest < 12 ? 25 : 42) - speed) * 1500, -9000.0f, 6000.0f);

    for (int w = 0; w < 4; ++w) {
      const Vec3 mount = object.ToWorld({w % 2 ? 0.78f : -0.78f, 0.05f, w < 2 ? 1.35f : -1.3f});
      const float steerAngle = w < 2 ? car.steer : 0;
      const Vec3 ahead = forward * std::cos(steerAngle) + right * std::sin(steerAngle);
      const Vec3 side = right * std::cos(steerAngle) - forward * std::sin(steerAngle);
      Ray rays[kMaxWheelRays];
      RayHit hits[kMaxWheelRays];
      for (size_t i = 0; i < wheelRays_; ++i) {
        const float fraction = static_cast<float>(i / 2) / static_cast<float>(wheelRays_ / 2 - 1);
        rays[i] = {mount + ahead * Lerp(-0.12f, 0.12f, fraction) + side * (i % 2 ? 0.1f : -0.1f), -up, 0.63f};
      }
      physics_.CastBundle({rays, wheelRays_}, {.triggers = false, .ignore = car.body}, hits);
      Vec3 point;
      Vec3 normal;
      float sum = 0;
      float count = 0;
      for (const RayHit& hit : hits) {
        if (!hit) continue;
        sum += hit.distance;
        point += hit.point;
        normal += hit.normal;
        ++count;
      }
      if (count == 0) continue;
      point /= count;
      normal = normal.Normalized();
      const Vec3 contactVelocity = car.body->VelocityAt(point);
      const float load = std::max(0.0f, 40000 * (0.68f - sum / count) - 4000 * Dot(contactVelocity, normal));
      const float lateralForce = std::clamp(-Dot(contactVelocity, side) * 9000, -1.1f * load, 1.1f * load);
      const float longitudinalForce = std::clamp(w < 2 ? 0 : drive / 2, -1.1f * load, 1.1f * load);
      car.body->AddForceAt(normal * load, point);
      car.body->AddForceAt(ahead * longitudinalForce + side * lateralForce, point + up * 0.25f);
    }
  }

  static const ComponentTypes& Types() {
    static ComponentTypes types;
    if (types.All().empty()) Physics::AddTypes(types);
    return types;
  }

  World world_{Types()};
  Physics& physics_ = world_.AddSystem<Physics>(world_, std::make_shared<PhysicsRules>());
  TestTrack track_;
  const size_t wheelRays_;
  std::vector<Car> cars_;
  double rayTime_ = 0;
};

/// One second of a race.
void SecondOfPhysics(benchmark::State& state) {
  Race race(static_cast<int>(state.range(0)), static_cast<size_t>(state.range(1)));
  state.SetLabel(race.StateHash());  // before the loop, whose iteration count depends on the machine
  double seconds = 0;
  const auto start = std::chrono::steady_clock::now();
  for (auto _ : state) {
    for (int i = 0; i < 50; ++i) race.Step();
    ++seconds;
  }
  const double spent = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  state.counters["times real time"] = seconds / spent;
  state.counters["fraction in rays"] = race.RayTime() / spent;
}
BENCHMARK(SecondOfPhysics)->Name("physics/a second with 1 body")->Args({1, 10});
BENCHMARK(SecondOfPhysics)->Name("physics/a second with 8 bodies")->Args({8, 10});
BENCHMARK(SecondOfPhysics)->Name("physics/a second with 8 bodies of 22 rays per wheel")->Args({8, kMaxWheelRays});
BENCHMARK(SecondOfPhysics)->Name("physics/a second with 24 bodies")->Args({24, 10});

}  // namespace
