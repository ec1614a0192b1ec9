#include <benchmark/benchmark.h>

#include <chrono>
#include <ctime>
#include <map>

#include "benchmarks/WheelRays.hpp"
#include "engine/crypto/Crypto.hpp"
#include "tests/Paddock.hpp"

namespace {

using namespace engine;  // NOLINT: a measurement's own file
using vehicle_sim::RaceRun;

/// Seconds that this program has worked: others on the machine don't count.
double Worked() {
  return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

/// A clock that is quick to read.
double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// Takes the components' physics steps out of the world's hands, and runs them in the same order under a stopwatch.
/// Each frame must have one step.
class Timekeeper : public System {
 public:
  Timekeeper(World& world, const ComponentTypes& types) {
    const std::vector<Component*> all = world.FindAll<Component>();
    for (ComponentType* type : types.All()) {
      if (!std::exchange(type->physics, false)) continue;
      Pass& pass = passes_.emplace_back(Pass{type, {}});
      std::ranges::copy_if(all, std::back_inserter(pass.components),
                           [&](const Component* one) { return &one->GetType() == type && one->IsOn(); });
    }
  }
  ~Timekeeper() override {
    for (const Pass& pass : passes_) pass.type->physics = true;
  }

  void BeginFrame() override {
    last_ = Now();
    for (const Pass& pass : passes_) {
      for (Component* component : pass.components) component->Physics();
      const std::string_view name = pass.type->name;
      Book(name == "QVAI_Main" || name == "Racecraft" ? "AI"
           : name.find("Wheel") != name.npos          ? "wheels"
                                                      : "engine and gears");
    }
  }
  void Simulate(float) override { Book("simulation"); }
  void Draw() override { Book("frame steps"); }

  std::map<std::string, double> spent;  ///< s

 private:
  struct Pass {
    ComponentType* type;
    std::vector<Component*> components;
  };
  void Book(const char* part) {
    const double before = std::exchange(last_, Now());
    spent[part] += last_ - before;
  }

  std::vector<Pass> passes_;
  double last_ = 0;
};

/// The rays of a driver's last step, once more; how many s they took.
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

/// A lap from the grid with all that the game has but picture and sound; then half a minute more for the shares.
void Race(benchmark::State& state) {
  tests::Paddock paddock;
  RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track("LevelMap_GreenLands"),
               paddock.Field(static_cast<int>(state.range(0)), 3, 1), {});
  World& world = race.GetWorld();
  constexpr int kSteps = 50;  // a second
  while (race.Control().semaphoreActive) world.Frame(1.0f / kSteps);
  const double start = Worked();
  for (auto _ : state)
    for (int i = 0; i < kSteps; ++i) world.Frame(1.0f / kSteps);
  state.counters["times real time"] = static_cast<double>(state.iterations()) / (Worked() - start);
  std::string poses;
  for (size_t slot = 0; slot < race.Count(); ++slot)
    poses.append(reinterpret_cast<const char*>(&race.Driver(slot).GetObject().GetPose()), sizeof(Pose));
  state.SetLabel(Md5(poses).substr(0, 8));

  std::map<std::string, double>& spent = world.AddSystem<Timekeeper>(world, paddock.Types()).spent;
  const auto asRays = [&](const char* part, const auto& cast) {
    double took = 0;
    for (size_t slot = 0; slot < race.Count(); ++slot) took += cast(race.Driver(slot));
    spent[std::string("rays of ") + part] += took;
    spent[part] -= took;
  };
  Physics& physics = world.Get<Physics>();
  for (int i = 0; i < 30 * kSteps; ++i) {
    world.Frame(1.0f / kSteps);
    asRays("AI", [&](const auto& driver) { return CastSensorRays(physics, driver); });
    asRays("wheels", [&](const vehicle_sim::QVAI_Main& driver) {
      const double before = Now();
      CastWheelRays(physics, *driver.GetObject().Get<vehicle_sim::QVC_Main>());
      return Now() - before;
    });
  }
  double all = 0;
  for (const auto& [part, seconds] : spent) all += seconds;
  for (const auto& [part, seconds] : spent) state.counters["share of " + part] = seconds / all;
}
BENCHMARK(Race)->Name("races/a second with 8 cars")->Arg(8)->Iterations(90)->Unit(benchmark::kMillisecond);
BENCHMARK(Race)->Name("races/a second with 24 cars")->Arg(24)->Iterations(90)->Unit(benchmark::kMillisecond);

}  // namespace
