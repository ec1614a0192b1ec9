// What a player waits for when a screen opens: every screen, where it really opens.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <map>
#include <ranges>
#include <regex>

#include "app/Program.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "framework/screens/PanelBase.hpp"
#include "workshop/VeteranSave.hpp"

namespace {

struct OpeningTime {
  double firstFrame = 0;  ///< ms
  double slowestFrame = 0;
};
using OpeningTimes = std::map<std::string, OpeningTime>;  ///< by panel

double WallTime() {
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

double MainThreadTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return 1e3 * static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_nsec);
}

/// Draws the first frames of every panel that opens, and keeps the times of the first and the slowest. The frames
/// between them are drawn now and then, so that what lies behind a panel has been drawn before.
class ScreenTimer : public engine::System {
 public:
  ScreenTimer(engine::World& world, OpeningTimes& times) : world_(world), times_(times) {}

  void BeginFrame() override {
    start_ = WallTime();
    stepTime_ = MainThreadTime() - previousEnd_;  // a script step may have opened the panel before the frame
  }
  void Animate() override {  // before the layout, which frames without drawing do without
    if (!IsBehindLoadingScreen()) FindNewPanels();
    const bool isLoading =  // it uploads what the next screen shows, a picture a frame
        std::ranges::any_of(world_.FindAll<framework::PanelRoot>(),
                            [](const auto* panel) { return panel->GetObject().name == "LoadingPanel"; });
    display_.drawingEnabled = isLoading || !opening_.empty() || ++frames_ % kFramesBetween == 0;
  }
  void Draw() override {
    if (display_.drawingEnabled) display_.Finish();
    const double took = WallTime() - start_ + stepTime_;
    for (Opening& one : opening_) {
      OpeningTime& time = times_[one.panel];
      if (one.framesLeft == kFirstFrames) time.firstFrame = std::max(time.firstFrame, took);
      time.slowestFrame = std::max(time.slowestFrame, took);
      --one.framesLeft;
    }
    std::erase_if(opening_, [](const Opening& one) { return one.framesLeft == 0; });
    previousEnd_ = MainThreadTime();
  }

 private:
  static constexpr int kFramesBetween = 20;
  static constexpr int kFirstFrames = 5;  // a panel that fades in can't be seen in its very first
  struct Opening {
    std::string panel;
    int framesLeft;
  };

  void FindNewPanels() {
    for (const framework::PanelRoot* panel : world_.FindAll<framework::PanelRoot>()) {
      const engine::Ref<const framework::PanelRoot> root(*panel);
      if (std::ranges::find(seen_, root) != seen_.end()) continue;
      seen_.push_back(root);
      opening_.push_back({panel->GetObject().name, kFirstFrames});
    }
    std::erase_if(seen_, [](const auto& panel) { return !panel; });
  }
  bool IsBehindLoadingScreen() const {
    return std::ranges::any_of(world_.FindAll<engine::CanvasGroup>(), [](const engine::CanvasGroup* group) {
      return group->GetObject().name == "LoadingPanel" && group->hitTest && group->alpha == 1;
    });
  }

  engine::World& world_;
  engine::Display& display_ = world_.Get<engine::Display>();
  OpeningTimes& times_;
  std::vector<engine::Ref<const framework::PanelRoot>> seen_;
  std::vector<Opening> opening_;
  int frames_ = kFramesBetween - 1;  ///< draws the very first frame, which starts the renderer
  double start_ = 0;
  double stepTime_ = 0;
  double previousEnd_ = MainThreadTime();
};

/// Turns a flow of the screenshot gallery into a plain script: its step `picture` waits for a panel to settle.
std::string ScriptOf(const std::filesystem::path& flow) {
  const std::string root = std::filesystem::current_path();
  std::string script = engine::ReadFile(flow).value();
  script =
      std::regex_replace(script, std::regex("(^|\n)picture (\\w+)[^\n]*"), "$1wait panel $2Panel within 30\nwait 1");
  return std::regex_replace(script, std::regex("(^|\n)include (\\S+)"), "$1include \"" + root + "/$2\"");
}

void OpenScreens(benchmark::State& state, const std::filesystem::path& flow, bool asVeteran) {
  constexpr int kRacesOfVeteran = 150;
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("tessavin-screens-" + std::to_string(getpid()));
  OpeningTimes times;
  for (auto _ : state) {
    std::filesystem::create_directories(folder);
    if (asVeteran) workshop::WriteVeteranSave(folder / "data", kRacesOfVeteran, 1);
    const std::filesystem::path script = folder / "script";
    engine::WriteFile(script, ScriptOf(flow));
    const app::ProgramOptions options =
        app::ReadOptions({"--headless", "--size", "1280x720", "--data", folder / "data", "--script", script});
    const int exitCode = app::RunGame(options, [&](engine::Host& host) {
      host.GetWorld().Get<engine::Ui>().PrepareRenderer();
      host.GetWorld().AddSystem<ScreenTimer>(host.GetWorld(), times);
      return host.Run();
    });
    if (exitCode != 0) state.SkipWithError("the flow failed");
    const auto slowest = std::ranges::max(times | std::views::values, {}, &OpeningTime::slowestFrame);
    state.SetIterationTime(slowest.slowestFrame / 1000);
  }
  for (const auto& [panel, time] : times) {
    state.counters[panel + " first"] = time.firstFrame;
    state.counters[panel + " slowest"] = time.slowestFrame;
  }
  std::filesystem::remove_all(folder);
}

bool RegisterFlows() {
  for (const std::string flow : {"launch", "menus", "garage", "race", "laps", "rare"})
    benchmark::RegisterBenchmark(("screens/" + flow).c_str(), OpenScreens, "tools/screenshots/gallery/" + flow + ".txt",
                                 false)
        ->Iterations(1)
        ->UseManualTime();
  benchmark::RegisterBenchmark("screens/full lists", OpenScreens, "benchmarks/FullLists.txt", true)
      ->Iterations(1)
      ->UseManualTime();
  return true;
}
const bool kFlowsRegistered = RegisterFlows();

}  // namespace
