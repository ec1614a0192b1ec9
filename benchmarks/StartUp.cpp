#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "app/Game.hpp"
#include "engine/storage/Files.hpp"
#include "engine/storage/TemporaryFolder.hpp"
#include "tables/Files.hpp"

namespace {

/// A cold start: the whole process on an empty data folder, running one script step.
void StartUp(benchmark::State& state, const char* step) {
  const engine::TemporaryFolder folder("tessavin-start-");
  engine::WriteFile(folder.Path() / "script", step);
  std::ostringstream command;
  command << "cd " << folder.Path() << " && " << engine::PackagedFolder().replace_filename("tessavin");  // in quotes
  command << " --headless --size 1280x720 --data data --script script";
  for (auto _ : state) {
    std::filesystem::remove_all(folder.Path() / "data");
    if (std::system(command.str().c_str()) == 0) continue;
    state.SkipWithError("the game ended with an error");
    break;
  }
}
BENCHMARK_CAPTURE(StartUp, , "quit")->Name("start/first frame, not drawn")->UseRealTime();
BENCHMARK_CAPTURE(StartUp, , "capture first.png")->Name("start/first frame, drawn in software")->UseRealTime();

/// A new guest, from confirming the guest warning until the loading screen has left the world. Animations and other
/// fixed waits are fast-forwarded, so the result is what comes on top of them; the counter includes them.
void GuestLogin(benchmark::State& state) {
  engine::ComponentTypes types;
  app::Game::AddTypes(types);
  engine::HostOptions options;
  options.headless = true;
  options.data = std::filesystem::temp_directory_path() / ("tessavin-login-" + std::to_string(getpid()));
  for (auto _ : state) {
    std::filesystem::remove_all(options.data);
    engine::Host host(options, types);
    const app::Game game(host, {});
    std::string error = host.RunSteps(R"(
      include gameplay/testing/ReachSplash.steps
      press SplashPanel/GuestLogin_Button
      wait pressable PopupDialogPanel/Comfirm_Button)");
    const auto start = std::chrono::steady_clock::now();
    const double gameStart = host.GetWorld().RealTime();
    if (error.empty())
      error = host.RunSteps("press PopupDialogPanel/Comfirm_Button\ninclude gameplay/testing/AwaitWorld.steps");
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    state.counters["seconds with animations"] = host.GetWorld().RealTime() - gameStart;
    if (!error.empty()) state.SkipWithError(error.c_str());
  }
  std::filesystem::remove_all(options.data);
}
BENCHMARK(GuestLogin)->Name("start/guest button to the world")->UseManualTime()->Iterations(3);

/// Verifies and decodes the compiled tables.
void LoadTables(benchmark::State& state) {
  std::string error;
  for (auto _ : state)
    if (!tables::LoadTables(tables::FilesIn(engine::PackagedFolder() / "Data"), error))
      state.SkipWithError(error.c_str());
}
BENCHMARK(LoadTables)->Name("start/tables")->Unit(benchmark::kMillisecond);

}  // namespace
