#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "engine/storage/Files.hpp"
#include "tables/Files.hpp"

namespace {

/// The whole program on a new device, from its call to its end after one step of a script.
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
BENCHMARK_CAPTURE(StartUp, , "capture first.png")->Name("start/first picture, drawn in software")->UseRealTime();

/// The designers' tables, checked and decoded.
void LoadTables(benchmark::State& state) {
  std::string fault;
  for (auto _ : state)
    if (!tables::LoadTables(tables::FilesIn(engine::PackagedFolder() / "Data"), fault))
      state.SkipWithError(fault.c_str());
}
BENCHMARK(LoadTables)->Name("start/tables")->Unit(benchmark::kMillisecond);

}  // namespace
