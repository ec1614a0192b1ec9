// ./lab monkey: each seed plays in a child process, so that its script can still be printed after a crash.
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstring>
#include <fstream>

#include "app/Program.hpp"
#include "balance/SimulatedPlayer.hpp"
#include "engine/core/Log.hpp"
#include "engine/host/CrashHandler.hpp"
#include "workshop/Commands.hpp"
#include "workshop/Monkey.hpp"
#include "workshop/VeteranSave.hpp"

namespace workshop {
namespace {

/// Runs a monkey's steps through all launches of the game, and records each before it runs.
class MonkeyRun {
 public:
  // The script file is opened and emptied here, while secondsLeft_ turns minutes into seconds: 10
  // minutes give 600.
  MonkeyRun(uint32_t seed, double minutes, const std::filesystem::path& script)
      : seed_(seed), monkey_(seed), secondsLeft_(minutes * 60), script_(script), record_(script) {}

  // RunGame gets Play as a callback and may call it for several launches. The monkey, the time
  // left and the counters are members, so they carry over from one launch to the next.
  int Run(const std::filesystem::path& data) {
    // The sink captures this, so it has to be taken out again before Run returns. An error is only
    // noted here; the loop in Play stops at its next check.
    engine::SetLogSink([this](engine::LogLevel level, std::string_view text) {
      if (level != engine::LogLevel::Error) return;
      std::fprintf(stderr, "Error: %s\n", std::string(text).c_str());
      hasError_ = true;
    });
    // The same file is handed to ReadOptions as --script, so endl has to flush this line first.
    record_ << "options --size 640x360 --seed " << seed_ << std::endl;
    const app::ProgramOptions options = app::ReadOptions({"--headless", "--data", data, "--script", script_});
    const int exitCode = app::RunGame(options, std::bind_front(&MonkeyRun::Play, this));
    std::printf("seed %u: %d actions, %d launches, %d returns to the menu, %zu different controls, %zu screens\n",
                seed_, actions_, launches_, monkey_.ReturnsToMenu(), monkey_.ControlsPressed(),
                monkey_.ScreensSeen().size());
    for (const std::string& screen : monkey_.ScreensSeen()) record_ << "# seen: " << screen << std::endl;
    engine::SetLogSink({});
    return exitCode;
  }

 private:
  // The try block spans the whole function: a failed step and an exception from NextSteps both end
  // as exit code 1.
  int Play(engine::Host& host) try {
    const engine::World& world = host.GetWorld();
    if (launches_++ == 0) RunSteps(host, "allow quit");
    bool isRunning = RunSteps(host, "wait message AllConfigLoadFinish");
    while (isRunning && secondsLeft_ > 0 && !hasError_) {
      // Only the time that passes in the world during the monkey's steps is charged to the budget.
      // The wait for the configuration above is free.
      const double start = world.RealTime();
      isRunning = RunSteps(host, monkey_.NextSteps(world));
      secondsLeft_ -= world.RealTime() - start;
      ++actions_;
    }
    return hasError_ ? 1 : 0;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "Failure: %s\n", failure.what());
    return 1;
  }

  /// False when the game has quit.
  bool RunSteps(engine::Host& host, const std::string& steps) {
    // Each call to alarm replaces the one before, so the limit holds for one batch of steps and
    // not for the whole run.
    constexpr unsigned kHangSeconds = 240;
    // Written and flushed before the steps run, so that the script already holds the step that
    // crashes or hangs.
    record_ << steps << "\nwait 0.01" << std::endl;  // RunSteps finishes the frame in which its last step ends
    alarm(kHangSeconds);
    const std::string failure = host.RunSteps(steps);
    if (!failure.empty()) throw std::runtime_error(failure);
    return host.GetScript().IsOver();
  }

  const uint32_t seed_;
  Monkey monkey_;
  double secondsLeft_;
  const std::filesystem::path script_;
  std::ofstream record_;
  // Atomic, so that the sink can set it from whichever thread logs.
  std::atomic<bool> hasError_ = false;
  int actions_ = 0;
  int launches_ = 0;
};

/// Odd seeds start as a new player, even ones somewhere in the career.
void WriteStartingSave(uint32_t seed, const std::filesystem::path& start) {
  // Seed 2 picks index 1 and so 15 races, seed 4 picks 60, seed 6 picks 150, and seed 8 wraps
  // round to kMaxRaces.
  constexpr int kRacesPlayed[] = {balance::SimulatedPlayer::kMaxRaces, 15, 60, 150};
  if (seed % 2 == 0) WriteVeteranSave(start, kRacesPlayed[seed / 2 % std::size(kRacesPlayed)], seed);
}

bool PlaySeed(uint32_t seed, double minutes, const std::filesystem::path& folder) {
  const std::filesystem::path script = folder / (std::to_string(seed) + ".txt");
  const std::filesystem::path data = folder / std::to_string(seed);
  const std::filesystem::path start = folder / (std::to_string(seed) + ".start");
  for (const std::filesystem::path& old : {script, data, start}) std::filesystem::remove_all(old);
  std::filesystem::create_directories(start);
  // Output that is still buffered at the fork would be printed twice, as the child's exit flushes
  // its own copy.
  std::fflush(stdout);
  const pid_t child = fork();
  if (child == 0) {
    engine::InstallCrashHandler();
    WriteStartingSave(seed, start);
    // The child plays on a copy, so start keeps the state from which the printed command repeats
    // the run.
    std::filesystem::copy(start, data, std::filesystem::copy_options::recursive);
    // exit keeps the child from running on into the parent's code. It also skips the destructor of
    // the MonkeyRun, which loses nothing because each record was flushed.
    std::exit(MonkeyRun(seed, minutes, script).Run(data));
  }
  int status = 0;
  if (child > 0 && waitpid(child, &status, 0) == child && status == 0) return true;
  std::printf(
      "%sSeed %u failed (%s). The script above repeats it:\n"
      "  data=$(mktemp -d) && cp -r %s/. $data && ./play --headless --data $data --script %s\n",
      engine::ReadFile(script).value_or("").c_str(), seed,
      WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "see its log", start.c_str(), script.c_str());
  return false;
}

}  // namespace

int RunMonkey(Words words) {
  uint32_t firstSeed = 1;
  uint32_t seeds = 1;
  double minutes = 10;
  std::filesystem::path folder = "build/monkey";
  CommandLine commandLine("./lab monkey");
  commandLine.Add({"--seed", "N", "the first seed", CommandLine::Number(firstSeed, 0)});
  commandLine.Add({"--seeds", "N", "how many seeds to play, one after the other", CommandLine::Number(seeds, 1)});
  commandLine.Add({"--minutes", "M", "of game time for each seed: 10", CommandLine::Number(minutes, 0)});
  commandLine.Add({"--folder", "FOLDER", "for the scripts and saved games: build/monkey", CommandLine::Text(folder)});
  commandLine.ParseOrExit(words);

  int failures = 0;
  // One failed seed doesn't stop the others: --seed 5 --seeds 3 plays 5, 6 and 7, and the result
  // is 1 if one or more of them failed.
  for (uint32_t i = 0; i < seeds; ++i) failures += PlaySeed(firstSeed + i, minutes, folder) ? 0 : 1;
  return failures == 0 ? 0 : 1;
}

}  // namespace workshop
