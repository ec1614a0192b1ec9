#include <benchmark/benchmark.h>

#include <ctime>

#include "engine/physics/Body.hpp"
#include "engine/render/Particles.hpp"
#include "engine/render/Trail.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace {

using namespace engine;  // NOLINT
using vehicle_sim::QVC_Main;

/// One frame of eight cars that slide with smoking tyres in front of the camera.
void FrameOfEffects(benchmark::State& state) {
  const bool isDrawn = state.range(0);
  const bool hasEffects = state.range(1);
  vehicle_view::Content& content = vehicle_view::Content::Get();
  const std::unique_ptr<Display> display = isDrawn ? Display::Headless(1280, 720) : nullptr;
  const auto make = [&](World& world) -> QVC_Main& {
    if (isDrawn) world.AddSystem<Renderer>(*display);
    Object& eye = world.Create("QVS Camera");
    eye.SetPositionAndRotation({0, 5, -22}, Quat::Euler(10, 0, 0));
    eye.Add<Camera>();
    QVC_Main* car = nullptr;
    for (int i = 0; i < 8; ++i) {
      car = &content.Make(world, i % 2 ? "Torvane_GT" : "Lowen_Finch");
      car->GetObject().SetPosition({static_cast<float>(i % 4 * 12 - 18), 0, static_cast<float>(i / 4 * 14)});
      car->isPlayer = i == 7;
      car->qvcVS.enableSkidTrail = car->qvcVS.enableSkidParticles = car->qvcVS.useExhaust = hasEffects;
      car->qvcVS.tcsSwitch = false;
    }
    return *car;
  };
  vehicle_sim::ProvingGround ground(content.resources, make, content.types);
  World& world = ground.GetWorld();
  // The cars do doughnuts, so that all effects stay in view.
  ground.steer = ground.pedals = 1;
  ground.onStep = [&] {
    for (const QVC_Main* car : world.FindAll<QVC_Main>()) {
      Body& body = *car->vehicleRigidbody;
      body.velocity = car->GetObject().Right() * 6 + Vec3{0, body.velocity.y, 0};
      body.angularVelocity = {0, 1.5f, 0};
    }
    if (isDrawn) display->Show();
  };
  auto* camera = world.Find<Camera>();
  camera->SetEnabled(false);
  ground.Drive(6);
  camera->SetEnabled(true);
  ground.Drive(0.1f);
  const std::clock_t start = std::clock();  // CPU time, which other load doesn't affect
  for (auto _ : state) ground.Drive(0.02f);
  state.counters["CPU ms"] =
      1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / static_cast<double>(state.iterations());
  int particles = 0;
  for (const Particles* emitter : world.FindAll<Particles>()) particles += emitter->Count();
  state.counters["particles"] = particles;
  state.counters["skid marks"] = static_cast<double>(world.FindAll<Trail>().size());
}
BENCHMARK(FrameOfEffects)
    ->Name("effects/8 sliding cars, not drawn, no effects")
    ->Args({0, 0})
    ->Iterations(50)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(FrameOfEffects)
    ->Name("effects/the same with smoke and skid marks")
    ->Args({0, 1})
    ->Iterations(50)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(FrameOfEffects)
    ->Name("effects/drawn, no effects")
    ->Args({1, 0})
    ->Iterations(50)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(FrameOfEffects)
    ->Name("effects/drawn with smoke and skid marks")
    ->Args({1, 1})
    ->Iterations(50)
    ->Unit(benchmark::kMillisecond);

}  // namespace
