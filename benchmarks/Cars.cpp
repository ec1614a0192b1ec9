#include <benchmark/benchmark.h>

#include "benchmarks/CpuTime.hpp"
#include "benchmarks/TestTrack.hpp"
#include "benchmarks/WheelRays.hpp"
#include "tests/Paddock.hpp"

namespace {

using namespace engine;  // NOLINT
using vehicle_sim::QVC_Main;

/// Records a timestamp at its position in the update order.
struct Stopwatch : System {
  explicit Stopwatch(double& timestamp) : at(timestamp) {}
  void Simulate(float) override { at = CpuTime(); }
  double& at;
};

/// A pure-pursuit controller that keeps a car in its lane.
class LaneDriver : public vehicle_sim::VehicleAI {
 public:
  LaneDriver(QVC_Main& driven, int segment, float lane) : car_(driven), segment_(segment), lane_(lane) {
    car_.SetAI(this);
  }
  void Drive() {
    const Object& object = car_.GetObject();
    const float speed = car_.rigidSpeed_ms;
    while (Dot(TestTrack::Position(segment_, 0) - object.Position(), object.Forward()) < 0)
      segment_ = (segment_ + 1) % TestTrack::kSegments;
    const Vec3 aim = object.ToLocal(TestTrack::Position(segment_ + 10 + static_cast<int>(speed * 0.6f), lane_));
    const float angle = std::atan2(5.2f * aim.x, aim.SquaredLength()) / kDegrees;
    car_.ApplySteeringInputToVehicle(
        std::clamp(2 * angle / std::max(car_.currentMaximumSteeringAngle, 1.0f), -1.0f, 1.0f));
    car_.ApplyThrottleAndBrakeInputToVehicle(speed < 45 ? 1 : 0.2f, speed > 48 ? 0.5f : 0, 0);
    car_.Engine();
  }

 private:
  bool EnableDefaultController() const override { return false; }
  bool IsPlayer() const override { return false; }
  bool IsHeldAtStart() const override { return false; }
  bool IsInPitStop() const override { return false; }
  bool HasFinishedPitStop() const override { return false; }
  bool MaximumPilotThrottleAI() const override { return true; }
  bool IsAutoThrottle() const override { return true; }
  void ResetQVAI(bool) override {}

  QVC_Main& car_;
  int segment_;
  float lane_;
};

/// The game's own cars on a track of 150,000 triangles.
class Field {
 public:
  explicit Field(int cars) {
    world_.Provide(paddock_.Resources());
    world_.AddSystem<Stopwatch>(componentsDone_);
    physics_ = &world_.AddSystem<Physics>(world_, paddock_.Resources().Load<PhysicsRules>("Assets/Physics"));
    world_.AddSystem<Stopwatch>(simulated_);
    const TestTrack track(world_);
    constexpr const char* kNames[] = {"Lowen_Finch", "Torvane_GT", "Ellmark_Bruiser", "Drennok_ZX"};
    for (int i = 0; i < cars; ++i) {
      QVC_Main& car = paddock_.Car(world_, kNames[i % 4]);
      const int segment = 20 + i / 2 * 12;
      const float lane = i % 2 ? 3.0f : -3.0f;
      car.GetObject().SetPositionAndRotation(TestTrack::Position(segment, lane) + Vec3{0, 0.1f, 0},
                                             TestTrack::Rotation(segment));
      drivers_.push_back(std::make_unique<LaneDriver>(car, segment, lane));
    }
    for (int i = 0; i < 250; ++i) Step();
    controllers = 0;
    wheels = 0;
    simulation = 0;
  }

  void Step() {
    const double start = CpuTime();
    for (const auto& driver : drivers_) driver->Drive();
    const double driven = CpuTime();
    world_.Frame(0.02f);
    controllers += driven - start;
    wheels += componentsDone_ - driven;
    simulation += simulated_ - componentsDone_;
  }

  /// Repeats the wheels' ray casts; returns their CPU time.
  double TimeWheelRays() {
    const std::vector<QVC_Main*> cars = world_.FindAll<QVC_Main>();
    const double start = CpuTime();
    for (const QVC_Main* car : cars) CastWheelRays(*physics_, *car);
    return CpuTime() - start;
  }

  double controllers = 0;  ///< CPU time in s; that of the wheels includes their ray casts
  double wheels = 0;
  double simulation = 0;

 private:
  double componentsDone_ = 0;
  double simulated_ = 0;
  tests::Paddock paddock_;
  World world_{paddock_.Types()};
  Physics* physics_ = nullptr;
  std::vector<std::unique_ptr<LaneDriver>> drivers_;
};

/// One second of a race.
void SecondOfDriving(benchmark::State& state) {
  Field field(static_cast<int>(state.range(0)));
  double seconds = 0;
  double spent = 0;
  double rays = 0;
  for (auto _ : state) {
    const double start = CpuTime();
    for (int i = 0; i < 50; ++i) field.Step();
    spent += CpuTime() - start;
    state.PauseTiming();
    for (int i = 0; i < 50; ++i) rays += field.TimeWheelRays();
    state.ResumeTiming();
    ++seconds;
  }
  state.counters["times real time"] = seconds / spent;
  state.counters["fraction in rays"] = rays / spent;
  state.counters["fraction in wheels without rays"] = (field.wheels - rays) / spent;
  state.counters["fraction in controllers"] = field.controllers / spent;
  state.counters["fraction in simulation"] = field.simulation / spent;
  state.counters["us per car and step"] = 1e6 * spent / seconds / 50 / static_cast<double>(state.range(0));
}
BENCHMARK(SecondOfDriving)->Name("cars/a second with 1 car")->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(SecondOfDriving)->Name("cars/a second with 8 cars")->Arg(8)->Unit(benchmark::kMillisecond);

}  // namespace
