#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/render/ModelFile.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"

namespace {

/// From the file to meshes and decoded pictures, one car after the other.
void LoadCar(benchmark::State& state, const char* ending) {
  std::vector<std::string> paths;
  for (const auto& folder : std::filesystem::directory_iterator(engine::PackagedFolder() / "Cars")) {
    const std::string name = folder.path().filename();
    paths.push_back("Cars/" + name + "/" + name + ending);
  }
  size_t next = 0;
  for (auto _ : state) {
    engine::Resources resources(engine::PackagedFolder());
    engine::Renderer::RegisterLoaders(resources);
    if (!resources.Load<engine::ModelFile>(paths[next++ % paths.size()])) state.SkipWithError("a car is damaged");
  }
}
BENCHMARK_CAPTURE(LoadCar, full, "")->Name("content/load a car")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadCar, light, "_light")->Name("content/load an opponent")->Unit(benchmark::kMillisecond);

}  // namespace
