#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "engine/storage/Files.hpp"
#include "tables/Files.hpp"

namespace {

/// A cold start: the whole process on an empty data folder, running one script step.
void StartUp(benchmark::State& state, const char* step) {
  std::string folder = std::filesystem::temp_directory_path() / "tessavin-start-XXXXXX";
  if (!mkdtemp(folder.data())) return state.SkipWithError("there is no folder for its data");
  engine::WriteFile(folder + "/script", step);
  const std::string program = engine::PackagedFolder().replace_filename("tessavin");
  const std::string command =
      "cd " + folder + " && '" + program + "' --headless --size 1280x720 --data data --script script";
  for (auto _ : state) {
    std::filesystem::remove_all(folder + "/data");
    if (std::system(command.c_str()) == 0) continue;
    state.SkipWithError("the game ended with an error");
    break;
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK_CAPTURE(StartUp, , "quit")->Name("start/first frame, not drawn")->UseRealTime();
BENCHMARK_CAPTURE(StartUp, , "capture first.png")->Name("start/first frame, drawn in software")->UseRealTime();

/// Verifies and decodes the compiled tables.
void LoadTables(benchmark::State& state) {
  std::string error;
  for (auto _ : state)
    if (!tables::LoadTables(tables::FilesIn(engine::PackagedFolder() / "Data"), error))
      state.SkipWithError(error.c_str());
}
BENCHMARK(LoadTables)->Name("start/tables")->Unit(benchmark::kMillisecond);

}  // namespace
