// The whole game as a player meets it: waits, idle load, memory and the cost of a real race.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "app/Game.hpp"
#include "benchmarks/CpuTime.hpp"
#include "engine/core/ResourceUsage.hpp"
#include "engine/host/FramePacer.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace {

double WallSeconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// The highest resident memory since the last call, in MB.
double PeakMegabytes() {
  double peak = 0;
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);)
    if (const std::string_view field = "VmHWM:"; line.starts_with(field)) peak = std::stod(line.substr(field.size()));
  std::ofstream("/proc/self/clear_refs") << "5";  // lets the kernel forget it
  return peak / 1024;
}

/// A new guest at the main menu, at 1280 x 720. Script steps are fast-forwarded and not drawn, except in a window.
class Session {
 public:
  explicit Session(bool inWindow = false) {
    app::Game::AddTypes(types_);
    options_.headless = !inWindow;
    if (inWindow) options_.script = "steps";  // or the game wouldn't keep its messages for them
    options_.seed = 1;
    options_.width = 1280;
    options_.height = 720;
    options_.data = std::filesystem::temp_directory_path() / ("tessavin-waits-" + std::to_string(getpid()));
    Launch();
    Play("include gameplay/testing/EnterAsGuest.steps\ninclude gameplay/testing/DismissPopups.steps");
  }
  ~Session() {
    Close();
    std::filesystem::remove_all(options_.data);
  }

  void Launch() { game_.emplace(host_.emplace(options_, types_), app::GameOptions{}); }
  void Close() {
    game_.reset();
    host_.reset();
  }
  engine::Host& Host() { return *host_; }
  engine::World& World() { return host_->GetWorld(); }

  void Play(const std::string& steps) {
    if (const std::string error = host_->RunSteps(steps); !error.empty()) throw std::runtime_error(error);
  }
  /// Runs one frame to its last pixel, and returns the seconds that it took.
  double DrawFrame(double elapsed = kFrameTime) {
    const double start = WallSeconds();
    engine::Display& display = World().Get<engine::Display>();
    display.drawingEnabled = true;
    World().Frame(static_cast<float>(elapsed));
    display.Finish();
    display.Show();
    return WallSeconds() - start;
  }
  /// Draws frames in real time, at most 60 a second, until a loading screen has come and gone.
  void WatchLoadingScreen() {
    constexpr double kTimeout = 60;
    const double start = WallSeconds();
    double previous = start;
    for (bool hasCome = false; !hasCome || ShowsLoadingScreen(); hasCome = hasCome || ShowsLoadingScreen()) {
      std::this_thread::sleep_for(std::chrono::duration<double>(previous + kFrameTime - WallSeconds()));
      const double now = WallSeconds();
      if (now - start > kTimeout) throw std::runtime_error("the loading screen didn't end");
      const double elapsed = now - std::exchange(previous, now);
      World().Get<engine::Clock>().Advance(elapsed);
      World().Get<engine::MainQueue>().Run();
      DrawFrame(elapsed);
    }
  }
  /// Returns the seconds that the race took to load, without the fixed waits.
  double LoadRace(int levelMapID) {
    constexpr double kFixedWaits = 1.3;  // s: 0.5 before the scene loads, 0.5 after it, and 0.3 of fading out
    const double start = WallSeconds();
    RequestRace(levelMapID);
    WatchLoadingScreen();
    return WallSeconds() - start - kFixedWaits;
  }
  void EnterRace(int levelMapID) {
    RequestRace(levelMapID);
    Play("wait panel LoadingPanel\nwait gone LoadingPanel within 60");
  }
  /// The story's first event on another track and with eight cars.
  void RequestRace(int levelMapID) {
    constexpr int kOpponents = 7;
    constexpr int kLaps = 3;
    event_ = *framework::RaceEventConfigModel::Instance().List().begin();
    event_.set_levelmapid(levelMapID);
    event_.set_aicount(kOpponents);
    event_.set_lapcount(kLaps);
    gameplay::RaceSceneModel& race = gameplay::RaceSceneModel::Instance();
    race.SetRaceEventConfig(&event_);
    race.SetDrivingVehicleConfig(&*framework::VehicleConfigModel::Instance().List().begin());
    gameplay::RaceManager::Instance().StartAndEnterRace();
  }
  void StartOnAutopilot() {
    Play("wait pressable RacePause_Button within 30");
    while (gameplay::RaceSceneModel::Instance().CurrentState < gameplay::RaceSceneState::Racing) Play("wait 0.1");
    gameplay::RaceSceneSystem::Instance().GetComponent<gameplay::RaceQVCComponent>()->SetSelfVehicleAIControl(true);
  }
  void LeaveRace() {
    Play("press RacePause_Button within 30\npress ExitRace_Button\ninclude gameplay/testing/BackFromRace.steps");
  }

 private:
  static constexpr double kFrameTime = 1 / 60.0;

  bool ShowsLoadingScreen() {
    // It stops catching presses when it has faded out.
    return std::ranges::any_of(World().FindAll<engine::CanvasGroup>(), [](const engine::CanvasGroup* group) {
      return group->GetObject().name == "LoadingPanel" && group->hitTest;
    });
  }

  engine::ComponentTypes types_;
  engine::HostOptions options_;
  records::RaceEventConfig event_;
  std::optional<engine::Host> host_;
  std::optional<app::Game> game_;
};

std::vector<int> LevelMapIDs() {
  std::vector<int> ids;
  for (const records::LevelMapConfig& map : framework::LevelMapConfigModel::Instance().List()) ids.push_back(map.id());
  return ids;
}

/// From creating the host until the loading screen has left the menu, in real time and with all fixed waits. Starting
/// the process comes on top; see the group "start".
void ReturningPlayer(benchmark::State& state) {
  Session session;
  for (auto _ : state) {
    session.Close();
    const double start = WallSeconds();
    session.Launch();
    session.WatchLoadingScreen();
    state.SetIterationTime(WallSeconds() - start);
  }
}
BENCHMARK(ReturningPlayer)->Name("waits/launch to the menu")->UseManualTime()->Iterations(3);

/// From the request until the loading screen has gone, in real time but without the fixed waits, on the track where
/// that takes longest.
void RaceLoading(benchmark::State& state) {
  Session session;
  session.DrawFrame();
  for (auto _ : state) {
    double slowest = 0;
    for (const int levelMapID : LevelMapIDs()) {
      const double took = session.LoadRace(levelMapID);
      state.counters["level map " + std::to_string(levelMapID)] = took * 1000;
      slowest = std::max(slowest, took);
      session.StartOnAutopilot();
      session.LeaveRace();
    }
    state.SetIterationTime(slowest);
  }
}
BENCHMARK(RaceLoading)->Name("waits/slowest race to load")->UseManualTime()->Iterations(1);

/// The first race of a new player who goes straight to it, as above: the driver's shader cache is empty at the launch.
void FirstRaceLoading(benchmark::State& state) {
  const std::filesystem::path cache =
      std::filesystem::temp_directory_path() / ("tessavin-shaders-" + std::to_string(getpid()));
  setenv("MESA_SHADER_CACHE_DIR", cache.c_str(), true);
  for (auto _ : state) {
    const double start = WallSeconds();
    Session session(true);
    state.counters["ms from launch to menu"] = (WallSeconds() - start) * 1000;
    state.SetIterationTime(session.LoadRace(LevelMapIDs().front()));
  }
  unsetenv("MESA_SHADER_CACHE_DIR");
  std::filesystem::remove_all(cache);
}
bool RegisterFirstRace() {
  if (!std::getenv("DISPLAY")) return false;
  benchmark::RegisterBenchmark("waits/first race to load", FirstRaceLoading)->UseManualTime()->Iterations(1);
  return true;
}
const bool kFirstRaceRegistered = RegisterFirstRace();

/// Lets the main loop run in real time, and reports the processor time of one second.
void MeasureIdleLoad(benchmark::State& state, Session& session) {
  constexpr float kSettlingTime = 3;
  constexpr float kMeasuredTime = 10;
  struct Timer : engine::System {
    Timer(engine::Host& running, double& result) : host(running), load(result) {}
    void BeginFrame() override {
      const double elapsed = WallSeconds() - start;
      if (elapsed < kSettlingTime) cpuStart = CpuTime();
      if (elapsed < kSettlingTime + kMeasuredTime) return;
      load = (CpuTime() - cpuStart) / kMeasuredTime;
      host.Quit();
    }
    engine::Host& host;
    double& load;
    double start = WallSeconds();
    double cpuStart = CpuTime();
  };
  for (auto _ : state) {
    double load = 0;
    session.DrawFrame();  // compiles the shaders
    session.World().AddSystem<Timer>(session.Host(), load);
    session.Host().Run();
    state.SetIterationTime(load);
    state.counters["percent of a core"] = load * 100;
    session.Close();  // the timer refers to `load`
  }
}

void IdleMenu(benchmark::State& state) {
  Session session;
  MeasureIdleLoad(state, session);
}
BENCHMARK(IdleMenu)->Name("idle/a second of the menu")->UseManualTime()->Iterations(1);

void IdleGarage(benchmark::State& state) {
  Session session;
  session.Play("include gameplay/garage/screens/OpenGarage.steps\nwait 5");
  MeasureIdleLoad(state, session);
}
BENCHMARK(IdleGarage)->Name("idle/a second of the garage")->UseManualTime()->Iterations(1);

void PausedRace(benchmark::State& state) {
  Session session;
  session.EnterRace(LevelMapIDs().front());
  session.StartOnAutopilot();
  session.Play("wait 5\npress RacePause_Button\nwait panel RacePausePanel");
  MeasureIdleLoad(state, session);
}
BENCHMARK(PausedRace)->Name("idle/a second of a paused race")->UseManualTime()->Iterations(1);

void RaceInBackground(benchmark::State& state) {
  Session session;
  session.EnterRace(LevelMapIDs().front());
  session.StartOnAutopilot();
  session.World().NotifyFocus(false);
  session.World().Get<engine::FramePacer>().SetFocused(false);
  MeasureIdleLoad(state, session);
}
BENCHMARK(RaceInBackground)->Name("idle/a second of a race in the background")->UseManualTime()->Iterations(1);

/// Rounds of short races on all tracks, with a garage visit after each race; in a window if there is a display. The
/// first fills the caches, so memory that leaks shows between the later ones. It is that of the process, so this group
/// must run alone.
void ManyRaces(benchmark::State& state) {
  constexpr double kMegabyte = 1 << 20;
  Session session(std::getenv("DISPLAY") != nullptr);
  for (auto _ : state) {
    for (const std::string round : {"first", "second", "third"}) {
      const auto endPhase = [&](const std::string& phase) {
        const double peak = PeakMegabytes();
        for (const std::string& name : {"MB in the " + round + " round", "MB " + phase})
          state.counters[name] = std::max(state.counters[name].value, peak);
      };
      for (const int levelMapID : LevelMapIDs()) {
        session.RequestRace(levelMapID);
        session.WatchLoadingScreen();
        endPhase("loading a race");
        session.StartOnAutopilot();
        session.Play("wait 5");
        session.DrawFrame();
        endPhase("racing");
        session.LeaveRace();
        session.DrawFrame();
        endPhase("leaving a race");
        session.Play("include gameplay/garage/screens/OpenGarage.steps");
        session.DrawFrame();
        endPhase("opening the garage");
        session.Play("press VehicleListPanel/Back_Button\ninclude gameplay/testing/AwaitWorld.steps");
        session.DrawFrame();
        endPhase("leaving the garage");
      }
      state.counters["MB allocated after the " + round + " round"] =
          static_cast<double>(engine::ResourceUsage::AllocatedBytes()) / kMegabyte;
    }
  }
}
BENCHMARK(ManyRaces)->Name("memory/races and garage visits")->Iterations(1);

/// Eight cars with the HUD, cameras, effects and sounds at 60 frames a second, but not drawn.
void RealRace(benchmark::State& state) {
  constexpr int kFramesPerSecond = 60;
  Session session;
  session.EnterRace(LevelMapIDs().front());
  session.StartOnAutopilot();
  const double start = CpuTime();
  for (auto _ : state)
    for (int i = 0; i < kFramesPerSecond; ++i) session.World().Frame(1.0f / kFramesPerSecond);
  state.counters["times real time"] = static_cast<double>(state.iterations()) / (CpuTime() - start);
}
BENCHMARK(RealRace)->Name("races/a second of the whole game with 8 cars")->Iterations(90);

}  // namespace
