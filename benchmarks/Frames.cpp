#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <numeric>
#include <thread>

#include "app/Game.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "framework/screens/PanelBase.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace {

using gameplay::RaceSceneModel;
using gameplay::RaceSceneState;
using Clock = std::chrono::steady_clock;

constexpr int kFrameRate = 50;     // a physics step per frame, so that the race repeats exactly
constexpr int kLoadingFrames = 8;  // drawn behind the loading screen: as many as on a slow machine, in its 1.3 s
constexpr int kMaxLateFrames = 10 * kFrameRate;
constexpr int kFramesAfterFinish = 100;       // with the banner and the TV cameras
constexpr int kMaxFrames = 240 * kFrameRate;  // no lap takes that long

double MillisecondsSince(Clock::time_point start) {
  return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

/// The whole game in a race of one lap, with eight cars and the HUD, driven by a bot. It is in a window if asked.
class DrivenRace {
 public:
  DrivenRace(const std::string& track, const engine::DrawQuality& quality, int width, int height, bool inWindow) {
    app::Game::AddTypes(types_);
    engine::HostOptions options;
    options.headless = !inWindow;
    options.width = width;
    options.height = height;
    options.seed = 1;
    options.data = folder_;
    app::GameOptions gameOptions;
    gameOptions.drive.track = track;
    gameOptions.drive.car = "Mizuro_Arrow";  // it and its class have the most triangles
    gameOptions.drive.opponents = 7;
    gameOptions.drive.laps = 1;
    host_.emplace(options, types_);
    game_.emplace(*host_, gameOptions);
    World().Get<engine::Renderer>().SetQuality(quality);
    while (!IsOpen("HUDMapPanel")) {
      WaitForFiles();  // or the race would depend on how long they take
      Frame(false);
    }
    for (int i = 0; IsOpen("LoadingPanel"); ++i) Frame(i < kLoadingFrames);
    World().Get<engine::Display>().frameRate = 0;
    World().Get<engine::Display>().SetVerticalSync(false);
  }
  ~DrivenRace() {
    game_.reset();
    host_.reset();
    std::filesystem::remove_all(folder_);
  }

  /// Returns the milliseconds that it took.
  double Frame(bool isDrawn) {
    const Clock::time_point start = Clock::now();
    engine::Display& display = World().Get<engine::Display>();
    display.drawingEnabled = isDrawn;
    const RaceSceneState state = RaceSceneModel::Instance().CurrentState;
    if (state == RaceSceneState::Racing) ++racingFrames_;
    if (state == RaceSceneState::RaceEnd) ++finishedFrames_;
    if (++frames_ > kMaxFrames) throw std::runtime_error("the race doesn't end");
    // The player starts on pole, and lets the others pass to have them in view.
    hasStarted_ = hasStarted_ || racingFrames_ > kMaxLateFrames || (racingFrames_ > 0 && IsPlayerLast());
    if (hasStarted_) keys_.Update();
    World().Get<engine::MainQueue>().Run();
    World().Frame(1.0f / kFrameRate);
    if (isDrawn) {
      display.Show();
      display.Finish();
    }
    return MillisecondsSince(start);
  }
  bool IsOver() const { return finishedFrames_ > kFramesAfterFinish; }
  int AssetsLoaded() { return World().Get<engine::Resources>().LoadCounts().first; }
  engine::World& World() { return host_->GetWorld(); }

 private:
  static bool IsPlayerLast() {
    const auto* race = gameplay::RaceSceneSystem::Instance().GetComponent<gameplay::RaceQVCComponent>();
    return race->QVAISceneManager->listVehiclePosition.back() == 0;  // the player's grid slot
  }
  bool IsOpen(std::string_view panel) {
    return std::ranges::any_of(World().FindAll<framework::PanelRoot>(),
                               [&](const auto* root) { return root->GetObject().name == panel; });
  }
  void WaitForFiles() {
    const auto isLoading = [this] {
      const auto [begun, ended] = World().Get<engine::Resources>().LoadCounts();
      return begun != ended || World().IsReadingScene();
    };
    do std::this_thread::sleep_for(std::chrono::milliseconds(5));
    while (isLoading());
  }

  const std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() / ("tessavin-frames-" + std::to_string(getpid()));
  engine::ComponentTypes types_;
  std::optional<engine::Host> host_;
  std::optional<app::Game> game_;
  app::KeyDriver keys_;
  bool hasStarted_ = false;
  int frames_ = 0;
  int racingFrames_ = 0;
  int finishedFrames_ = 0;
};

double Median(std::vector<double> values) {
  std::ranges::sort(values);
  return values[values.size() / 2];
}

struct RaceTimes {
  std::vector<double> frames;  ///< ms
  int64_t shadersCompiled = 0;
  int assetsLoaded = 0;
};

/// Frames of 1280x720 at software quality, from the end of the loading screen to beyond the finish; in a window if
/// there is a display. To keep it short only every so many frames are drawn. What the slowest of the others took beyond
/// their median is added to the drawn one, so that no stall of the game goes unseen.
RaceTimes TimeRace(const std::string& track) {
  constexpr int kUndrawnFrames = 14;
  DrivenRace race(track, engine::kSoftwareQuality, 1280, 720, std::getenv("DISPLAY") != nullptr);
  const engine::GpuContext::Counters& gpu = engine::GpuContext::Current()->counters;
  RaceTimes times{{}, -gpu.programs, -race.AssetsLoaded()};
  while (!race.IsOver()) {
    std::vector<double> undrawn(kUndrawnFrames);
    for (double& time : undrawn) time = race.Frame(false);
    times.frames.push_back(race.Frame(true) + std::ranges::max(undrawn) - Median(undrawn));
  }
  times.shadersCompiled += gpu.programs;
  times.assetsLoaded += race.AssetsLoaded();
  return times;
}

/// Drives the same race twice. The game's own stalls come at the same frame in both, the machine's don't: "worst /
/// median" takes the quicker of the two for each frame.
void SoftwareFrames(benchmark::State& state, const std::string& track) {
  const auto worstToMedian = [](const std::vector<double>& frames) {
    return std::ranges::max(frames) / Median(frames);
  };
  for (auto _ : state) {
    const RaceTimes first = TimeRace(track);
    std::vector<double> quicker = TimeRace(track).frames;
    if (quicker.size() != first.frames.size()) return state.SkipWithError("the race didn't repeat");
    for (size_t i = 0; i < quicker.size(); ++i) quicker[i] = std::min(quicker[i], first.frames[i]);
    const double mean = std::reduce(first.frames.begin(), first.frames.end()) / static_cast<double>(quicker.size());
    state.SetIterationTime(mean / 1000);
    state.counters["frames a second"] = 1000 / mean;
    state.counters["worst / median"] = worstToMedian(quicker);
    state.counters["worst / median, first race"] = worstToMedian(first.frames);
    state.counters["shaders compiled"] = static_cast<double>(first.shadersCompiled);
    state.counters["assets loaded"] = first.assetsLoaded;
  }
}

int CountCarsInView(engine::World& world) {
  const engine::Camera& camera = *world.Get<engine::Renderer>().MainCamera();
  const engine::Display& display = world.Get<engine::Display>();
  const engine::Rect screen{0, 0, static_cast<float>(display.Width()), static_cast<float>(display.Height())};
  return static_cast<int>(std::ranges::count_if(world.FindAll<vehicle_sim::QVC_Main>(), [&](const auto* car) {
    const engine::Vec3 point = camera.ToScreen(car->GetObject().Position());
    return point.z > 0 && screen.Contains(point.x, point.y);
  }));
}

/// What the heaviest frame asks of a graphics card, with shadows, minimap and HUD, on a wide phone. At points all
/// along the race it draws the chase, the cockpit and the TV view, each with a refresh of the far shadow cascade.
void GpuLoad(benchmark::State& state, const std::string& track) {
  using vehicle_sim::Camera_Type;
  constexpr int kFramesBetweenPoints = 75;
  const engine::DrawQuality quality{.shadowSize = 256, .samples = 0};  // sizes and multisampling change no count
  DrivenRace race(track, quality, 400, 180, false);
  const engine::GpuContext::Counters& gpu = engine::GpuContext::Current()->counters;
  const auto keepMost = [&](const std::string& name, int64_t value) {
    state.counters[name] = std::max(state.counters[name].value, static_cast<double>(value));
  };
  gameplay::QVS_Camera& camera = *RaceSceneModel::Instance().PlayerQVCCamera;
  for (auto _ : state)
    while (!race.IsOver()) {
      for (const std::string view : {"chase", "cockpit", "TV"}) {
        camera.SetTVCameraActive(view == "TV");
        camera.SelectCameraType(view == "cockpit" ? Camera_Type::FIRST_PERSON : Camera_Type::THIRD_PERSON, 0);
        for (int i = 0; i < kFramesBetweenPoints / 3; ++i) race.Frame(false);
        race.World().Get<engine::Renderer>().SetQuality(quality);  // drops the cached cascade
        const engine::GpuContext::Counters before = gpu;
        race.Frame(true);
        keepMost("draw calls, " + view, gpu.drawCalls - before.drawCalls);
        keepMost("triangles, " + view, gpu.triangles - before.triangles);
        keepMost("cars in view, " + view, CountCarsInView(race.World()));
      }
    }
}

bool RegisterFrames() {
  for (const std::string track : {"GreenLands", "Iceland", "InnerStreet", "ExpressWay", "STrack", "LTrack", "TTrack",
                                  "Viaduct", "CountrySide", "ModernCity", "ClassicalCity", "BridgeCity"}) {
    benchmark::RegisterBenchmark(("frames/" + track).c_str(), SoftwareFrames, track)->Iterations(1)->UseManualTime();
    benchmark::RegisterBenchmark(("gpu/" + track).c_str(), GpuLoad, track)->Iterations(1);
  }
  return true;
}
const bool kFramesRegistered = RegisterFrames();

}  // namespace
