#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/render/ModelFile.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"

namespace {

/// Loads GLB files into meshes and decoded textures, cycling through the cars.
void LoadCar(benchmark::State& state, const char* suffix) {
  std::vector<std::string> paths;
  for (const auto& folder : std::filesystem::directory_iterator(engine::PackagedFolder() / "Cars")) {
    const std::string name = folder.path().filename();
    paths.push_back("Cars/" + name + "/" + name + suffix);
  }
  size_t next = 0;
  for (auto _ : state) {
    engine::Resources resources(engine::PackagedFolder());
    engine::Renderer::RegisterLoaders(resources);
    if (!resources.Load<engine::ModelFile>(paths[next++ % paths.size()])) state.SkipWithError("a car failed to load");
  }
}
BENCHMARK_CAPTURE(LoadCar, full, "")->Name("content/load a car")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadCar, light, "_light")->Name("content/load an opponent")->Unit(benchmark::kMillisecond);

}  // namespace
