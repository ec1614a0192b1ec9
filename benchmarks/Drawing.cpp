#include <benchmark/benchmark.h>

#include <ctime>

#include "workshop/LapScene.hpp"

namespace {

using workshop::LapScene;

constexpr int kPlaces = 10, kFramesEach = 10;

/// Frames of 1280x720 from behind the last of eight cars, a metre apart, at ten places of a lap.
void Lap(benchmark::State& state, const char* track, const char* scene) {
  workshop::SceneStage stage(1280, 720, engine::kSoftwareQuality);
  LapScene lap(stage, {track, scene}, 8);
  const auto draw = [&](int frame) {
    const float place = lap.Length() * static_cast<float>(frame / kFramesEach) / kPlaces;
    lap.Draw(place + static_cast<float>(frame % kFramesEach), LapScene::View::Chase);
    stage.display->Finish();
  };
  // Shaders are made, and meshes sent, when they are first seen.
  for (int place = 1; place <= kPlaces; ++place)
    for (const int back : {kFramesEach, 1}) draw(place * kFramesEach - back);
  int frame = 0;
  double meshes = 0, triangles = 0;
  const std::clock_t start = std::clock();  // others on the machine don't count
  for (auto _ : state) {
    draw(frame++);
    meshes += stage.renderer.LastFrameStats().meshes;
    triangles += stage.renderer.LastFrameStats().triangles;
  }
  const auto mean = [](double sum) { return benchmark::Counter(sum, benchmark::Counter::kAvgIterations); };
  state.counters["ms of all cores"] = mean(1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
  state.counters["meshes"] = mean(meshes);
  state.counters["triangles"] = mean(triangles);
}

void Frames(benchmark::internal::Benchmark* figure) {
  figure->Iterations(kPlaces * kFramesEach)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(Lap, , "LevelMap_GreenLands", "GreenLandsScene")->Name("drawing/GreenLands")->Apply(Frames);
BENCHMARK_CAPTURE(Lap, , "LevelMap_Iceland", "GreenLandsScene")->Name("drawing/Iceland")->Apply(Frames);
BENCHMARK_CAPTURE(Lap, , "LevelMap_OceanCityInnerStreet", "OceanCityScene")->Name("drawing/InnerStreet")->Apply(Frames);
BENCHMARK_CAPTURE(Lap, , "LevelMap_OceanCityExpressWay", "OceanCityScene")->Name("drawing/ExpressWay")->Apply(Frames);

}  // namespace
