#include <benchmark/benchmark.h>

#include <chrono>
#include <map>

#include "benchmarks/CpuTime.hpp"
#include "benchmarks/WheelRays.hpp"
#include "engine/crypto/Crypto.hpp"
#include "tests/Paddock.hpp"

namespace {

using namespace engine;  // NOLINT
using vehicle_sim::RaceRun;

/// Wall-clock time, which is cheaper to read.
double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// A profiler: runs the components' physics steps in place of the world, in the same order, and times each type.
/// Each frame must have exactly one physics step.
class StepProfiler : public System {
 public:
  StepProfiler(World& world, const ComponentTypes& types) {
    const std::vector<Component*> all = world.FindAll<Component>();
    for (ComponentType* type : types.All()) {
      if (!std::exchange(type->physics, false)) continue;
      Pass& pass = passes_.emplace_back(Pass{type, {}});
      std::ranges::copy_if(all, std::back_inserter(pass.components),
                           [&](const Component* one) { return &one->GetType() == type && one->IsOn(); });
    }
  }
  ~StepProfiler() override {
    for (const Pass& pass : passes_) pass.type->physics = true;
  }

  void BeginFrame() override {
    last_ = Now();
    for (const Pass& pass : passes_) {
      for (Component* component : pass.components) component->Physics();
      const std::string_view name = pass.type->name;
      Record(CategoryOf(name));
    }
  }
  void Simulate(float) override { Record("simulation"); }
  void Draw() override { Record("frame steps"); }

  std::map<std::string, double> spent;  ///< s

 private:
  struct Pass {
    ComponentType* type;
    std::vector<Component*> components;
  };
  static const char* CategoryOf(std::string_view type) {
    if (type == "QVAI_Main" || type == "Racecraft") return "AI";
    return type.find("Wheel") != type.npos ? "wheels" : "engine and gears";
  }
  void Record(const char* category) {
    const double before = std::exchange(last_, Now());
    spent[category] += last_ - before;
  }

  std::vector<Pass> passes_;
  double last_ = 0;
};

/// Repeats a driver's last sensor ray casts; returns their time in s.
double CastSensorRays(Physics& physics, const vehicle_sim::QVAI_Main& driver) {
  std::map<uint32_t, std::vector<Ray>> byLayers;
  for (const vehicle_sim::QVAICore_VehicleRay& pair : driver.Settings().vehicleRay)
    for (const vehicle_sim::RayParameters& side : pair.sides)
      byLayers[pair.obstacle_Layers].push_back(
          {side.pivotPos, side.direction, std::max(pair.finalLengthOnVehicle, pair.finalLengthOnObstacle)});
  RayHit hits[2 * vehicle_sim::kRayPairCount];
  const double start = Now();
  for (const auto& [layers, rays] : byLayers)
    physics.CastBundle(rays, {.layers = layers, .ignore = driver.GetObject().Get<Body>()}, hits);
  return Now() - start;
}

/// A lap from the grid without rendering and audio, then 30 s more under the profiler.
void SecondOfRace(benchmark::State& state) {
  tests::Paddock paddock;
  RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track("LevelMap_GreenLands"),
               paddock.Field(static_cast<int>(state.range(0)), 3, 1), {});
  World& world = race.GetWorld();
  constexpr int kSteps = 50;  // per second
  while (race.Control().semaphoreActive) world.Frame(1.0f / kSteps);
  const double start = CpuTime();
  for (auto _ : state)
    for (int i = 0; i < kSteps; ++i) world.Frame(1.0f / kSteps);
  state.counters["times real time"] = static_cast<double>(state.iterations()) / (CpuTime() - start);
  std::string poses;
  for (size_t slot = 0; slot < race.Count(); ++slot)
    poses.append(reinterpret_cast<const char*>(&race.Driver(slot).GetObject().GetPose()), sizeof(Pose));
  state.SetLabel(Md5(poses).substr(0, 8));

  std::map<std::string, double>& spent = world.AddSystem<StepProfiler>(world, paddock.Types()).spent;
  const auto splitOffRays = [&](const char* category, const auto& cast) {
    double took = 0;
    for (size_t slot = 0; slot < race.Count(); ++slot) took += cast(race.Driver(slot));
    spent[std::string("rays of ") + category] += took;
    spent[category] -= took;
  };
  Physics& physics = world.Get<Physics>();
  for (int i = 0; i < 30 * kSteps; ++i) {
    world.Frame(1.0f / kSteps);
    splitOffRays("AI", [&](const auto& driver) { return CastSensorRays(physics, driver); });
    splitOffRays("wheels", [&](const vehicle_sim::QVAI_Main& driver) {
      const double before = Now();
      CastWheelRays(physics, *driver.GetObject().Get<vehicle_sim::QVC_Main>());
      return Now() - before;
    });
  }
  double all = 0;
  for (const auto& [category, seconds] : spent) all += seconds;
  for (const auto& [category, seconds] : spent) state.counters["fraction in " + category] = seconds / all;
}
BENCHMARK(SecondOfRace)->Name("races/a second with 8 cars")->Arg(8)->Iterations(90)->Unit(benchmark::kMillisecond);
BENCHMARK(SecondOfRace)->Name("races/a second with 24 cars")->Arg(24)->Iterations(90)->Unit(benchmark::kMillisecond);

}  // namespace
