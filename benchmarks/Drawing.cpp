#include <benchmark/benchmark.h>

#include <ctime>

#include "workshop/LapScene.hpp"

namespace {

using workshop::LapScene;

constexpr int kPoints = 10;
constexpr int kFramesEach = 10;

/// Frames of 1280x720 from behind the last of eight cars, a metre apart, at ten points of a lap.
void Lap(benchmark::State& state, const std::string& track, const std::string& scene) {
  workshop::SceneStage stage(1280, 720, engine::kSoftwareQuality);
  LapScene lap(stage, {track, scene}, 8);
  const auto draw = [&](int frame) {
    const float distance = lap.Length() * static_cast<float>(frame / kFramesEach) / kPoints;
    lap.Draw(distance + static_cast<float>(frame % kFramesEach), LapScene::View::Chase);
    stage.display->Finish();
  };
  // Warm-up: shaders are compiled and meshes uploaded on first use.
  for (int point = 1; point <= kPoints; ++point)
    for (const int back : {kFramesEach, 1}) draw(point * kFramesEach - back);
  int frame = 0;
  double meshes = 0;
  double triangles = 0;
  const std::clock_t start = std::clock();  // CPU time, which other load doesn't affect
  for (auto _ : state) {
    draw(frame++);
    meshes += stage.renderer.LastFrameStats().meshes;
    triangles += stage.renderer.LastFrameStats().triangles;
  }
  const auto mean = [](double sum) { return benchmark::Counter(sum, benchmark::Counter::kAvgIterations); };
  state.counters["CPU ms"] = mean(1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
  state.counters["meshes"] = mean(meshes);
  state.counters["triangles"] = mean(triangles);
}

bool RegisterDrawing() {
  struct Entry {
    std::string place;
    std::vector<std::string> tracks;
    std::string prefix = {};  ///< of the level maps' names
  };
  const Entry entries[] = {
      {"GreenLands", {"GreenLands", "Iceland"}},
      {"OceanCity", {"InnerStreet", "ExpressWay", "STrack", "LTrack", "TTrack", "Viaduct"}, "OceanCity"},
      {"CountrySide", {"CountrySide"}},
      {"ModernCity", {"ModernCity"}},
      {"ClassicalCity", {"ClassicalCity"}},
      {"BridgeCity", {"BridgeCity"}},
  };
  for (const Entry& entry : entries)
    for (const std::string& track : entry.tracks)
      benchmark::RegisterBenchmark(("drawing/" + track).c_str(), Lap, "LevelMap_" + entry.prefix + track,
                                   entry.place + "Scene")
          ->Iterations(kPoints * kFramesEach)
          ->Unit(benchmark::kMillisecond);
  return true;
}
const bool kDrawingRegistered = RegisterDrawing();

}  // namespace
