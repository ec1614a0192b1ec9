#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <numeric>

#include "app/Game.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/gpu/GpuContext.hpp"

namespace {

constexpr int kPoints = 20;  // of the race, at which frames are drawn
constexpr int kFramesPerPoint = 5;
constexpr int kFramesBetweenPoints = 240;
constexpr int kLoadingFrames = 3;  // drawn behind the loading screen
constexpr float kFrameTime = 1 / 60.0f;

/// CPU time, which other load hardly affects.
double CpuMilliseconds(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

/// The whole game in a race of eight cars with its HUD, driven by a bot.
class DrivenRace {
 public:
  DrivenRace(const std::string& track, const engine::DrawQuality& quality, int width, int height) {
    app::Game::AddTypes(types_);
    engine::HostOptions options;
    options.headless = true;
    options.width = width;
    options.height = height;
    options.seed = 1;
    options.data = folder_;
    app::GameOptions gameOptions;
    gameOptions.drive.track = track;
    gameOptions.drive.opponents = 7;
    gameOptions.drive.laps = 9;
    host_.emplace(options, types_);
    game_.emplace(*host_, gameOptions);
    Run("wait panel HUDMapPanel");
    host_->GetWorld().Get<engine::Renderer>().SetQuality(quality);
    for (int i = 0; i < kLoadingFrames; ++i) Frame(true);
    Run("wait gone LoadingPanel");
  }
  ~DrivenRace() {
    game_.reset();
    host_.reset();
    std::filesystem::remove_all(folder_);
  }

  void Frame(bool isDrawn) {
    engine::Display& display = host_->GetWorld().Get<engine::Display>();
    display.drawingEnabled = isDrawn;
    keys_.Update();
    host_->GetWorld().Frame(kFrameTime);
    display.Show();
    if (isDrawn) display.Finish();
  }
  /// Call before each drawn frame: after the last frame of a point it drives on to the next one.
  void Advance() {
    if (drawnFrames_ > 0 && drawnFrames_ % kFramesPerPoint == 0)
      for (int i = 0; i < kFramesBetweenPoints; ++i) Frame(false);
    ++drawnFrames_;
  }
  int AssetsLoaded() { return host_->GetWorld().Get<engine::Resources>().LoadCounts().first; }

 private:
  void Run(const std::string& steps) {
    const std::string error = host_->RunSteps(steps);
    if (!error.empty()) throw std::runtime_error(error);
  }

  const std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() / ("tessavin-frames-" + std::to_string(getpid()));
  engine::ComponentTypes types_;
  std::optional<engine::Host> host_;
  std::optional<app::Game> game_;
  app::KeyDriver keys_;
  int drawnFrames_ = 0;
};

/// Frames of 1280x720 at software quality. The main thread transforms and bins every triangle while the rasterizer's
/// threads wait, so its time sets the pace.
void SoftwareFrames(benchmark::State& state, const std::string& track) {
  DrivenRace race(track, engine::kSoftwareQuality, 1280, 720);
  const engine::GpuContext::Counters& gpu = engine::GpuContext::Current()->counters;
  const int64_t programsBefore = gpu.programs;
  const int assetsBefore = race.AssetsLoaded();
  std::vector<double> mainThread;
  double allThreads = 0;
  for (auto _ : state) {
    race.Advance();
    const double mainStart = CpuMilliseconds(CLOCK_THREAD_CPUTIME_ID);
    const double allStart = CpuMilliseconds(CLOCK_PROCESS_CPUTIME_ID);
    const auto start = std::chrono::steady_clock::now();
    race.Frame(true);
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    mainThread.push_back(CpuMilliseconds(CLOCK_THREAD_CPUTIME_ID) - mainStart);
    allThreads += CpuMilliseconds(CLOCK_PROCESS_CPUTIME_ID) - allStart;
  }
  std::ranges::sort(mainThread);
  const auto frames = static_cast<double>(mainThread.size());
  state.counters["CPU ms"] = allThreads / frames;
  state.counters["main thread ms"] = std::accumulate(mainThread.begin(), mainThread.end(), 0.0) / frames;
  state.counters["worst / median"] = mainThread.back() / mainThread[mainThread.size() / 2];
  state.counters["shaders compiled"] = static_cast<double>(gpu.programs - programsBefore);
  state.counters["assets loaded"] = race.AssetsLoaded() - assetsBefore;
}

/// What the heaviest frame asks of a graphics card, with shadows, minimap and HUD.
void GpuLoad(benchmark::State& state, const std::string& track) {
  DrivenRace race(track, {.samples = 0}, 1280, 720);  // multisampling changes no count
  const engine::GpuContext::Counters& gpu = engine::GpuContext::Current()->counters;
  int64_t drawCalls = 0;
  int64_t triangles = 0;
  for (auto _ : state) {
    race.Advance();
    const engine::GpuContext::Counters before = gpu;
    race.Frame(true);
    drawCalls = std::max(drawCalls, gpu.drawCalls - before.drawCalls);
    triangles = std::max(triangles, gpu.triangles - before.triangles);
  }
  state.counters["most draw calls"] = static_cast<double>(drawCalls);
  state.counters["most triangles"] = static_cast<double>(triangles);
}

bool RegisterTracks() {
  for (const std::string track : {"GreenLands", "Iceland", "InnerStreet", "ExpressWay", "STrack", "LTrack", "TTrack",
                                  "Viaduct", "CountrySide", "ModernCity", "ClassicalCity", "BridgeCity"}) {
    benchmark::RegisterBenchmark(("frames/" + track).c_str(), SoftwareFrames, track)
        ->Iterations(kPoints * kFramesPerPoint)
        ->UseManualTime();
    benchmark::RegisterBenchmark(("gpu/" + track).c_str(), GpuLoad, track)->Iterations(kPoints * kFramesPerPoint);
  }
  return true;
}
const bool kTracksRegistered = RegisterTracks();

}  // namespace
