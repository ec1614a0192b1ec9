#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "engine/storage/Files.hpp"
#include "tables/Files.hpp"

namespace {

/// The whole program, from its call to its end after the first frame.
void StartUp(benchmark::State& state) {
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "tessavin-start-up";
  engine::WriteFile(folder / "script", "quit");
  const std::string program = engine::PackagedFolder().replace_filename("tessavin");
  const std::string command =
      program + " --headless --data " + folder.string() + " --script " + (folder / "script").string();
  for (auto _ : state)
    if (std::system(command.c_str()) != 0) return state.SkipWithError("the game ended with an error");
}
BENCHMARK(StartUp)->Name("start/first frame")->Unit(benchmark::kMillisecond)->UseRealTime();

/// The designers' tables, checked and decoded.
void LoadTables(benchmark::State& state) {
  std::string fault;
  for (auto _ : state)
    if (!tables::LoadTables(tables::FilesIn(engine::PackagedFolder() / "Data"), fault))
      state.SkipWithError(fault.c_str());
}
BENCHMARK(LoadTables)->Name("start/tables")->Unit(benchmark::kMillisecond);

}  // namespace
