#include <benchmark/benchmark.h>

#include <ctime>

#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace {

using engine::Mixer;
using vehicle_sim::QVC_Main;

enum AudioMode { kNone, kUnmixed, kMixed };

/// One second of eight cars circling an audio listener.
void SecondOfSound(benchmark::State& state) {
  vehicle_view::Content& content = vehicle_view::Content::Get();
  engine::Object* listener = nullptr;
  const auto make = [&](engine::World& world) -> QVC_Main& {
    if (state.range(0) != kNone) {
      world.AddSystem<engine::Sound>(world, state.range(0) == kMixed ? Mixer::Output::Recording : Mixer::Output::None);
      world.AddSystem<vehicle_view::VehicleSounds>(world);
    }
    listener = &world.Create("QVS Camera");
    listener->Add<engine::AudioListener>();
    QVC_Main* car = nullptr;
    for (int i = 0; i < 8; ++i) {
      car = &content.Make(world, i % 2 ? "Torvane_GT" : "Lowen_Finch");
      car->GetObject().SetPosition({static_cast<float>(i % 4 * 40), 0, static_cast<float>(i / 4 * 40)});
      car->isPlayer = i == 7;
    }
    return *car;
  };
  vehicle_sim::ProvingGround ground(content.resources, make, content.types);
  ground.steer = 0.6f;
  ground.onStep = [&] { ground.pedals = std::clamp((60 - ground.Speed()) * 0.2f, 0.1f, 1.0f); };
  ground.Drive(10);
  double voices = 0;
  double seconds = 0;
  const std::clock_t start = std::clock();  // CPU time, which other load doesn't affect
  for (auto _ : state) {
    ground.Drive(1);
    ++seconds;
    if (state.range(0) == kNone) continue;
    Mixer& mixer = ground.GetWorld().Get<engine::Sound>().GetMixer();
    mixer.TakeRecording();
    voices = static_cast<double>(mixer.PlayingCount());
  }
  state.counters["voices"] = voices;
  state.counters["CPU load"] = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / seconds;
}
BENCHMARK(SecondOfSound)->Name("sounds/a second of 8 cars in silence")->Arg(kNone)->Unit(benchmark::kMillisecond);
BENCHMARK(SecondOfSound)->Name("sounds/the same, played but not mixed")->Arg(kUnmixed)->Unit(benchmark::kMillisecond);
BENCHMARK(SecondOfSound)->Name("sounds/the same, mixed")->Arg(kMixed)->Unit(benchmark::kMillisecond);

}  // namespace
