/*
 * Reads the options and runs the game, possibly through several launches. ReadOptions merges the
 * command line with the script's options and settles the data folder; RunGame fills in a temporary
 * one for scripts and counts their unexpected errors. Launcher builds a fresh host and game per
 * launch, and carries only the script's progress, the time and a few flags from one to the next.
 */
#include "app/Program.hpp"

#include <cstdio>
#include <random>

#include "app/DataFolder.hpp"
#include "engine/host/ErrorCheck.hpp"
#include "engine/storage/FolderLock.hpp"
#include "engine/storage/TemporaryFolder.hpp"

namespace app {
namespace {

using engine::Script;

// The options are needed before there is a host to load the script, so they are picked out here.
// An unreadable file gives none.
std::vector<std::string> OptionsInScript(const std::filesystem::path& file) {
  engine::Report report{file.string(), {}};  // the host reports a script's errors when it loads it
  std::vector<std::string> args;
  for (const Script::Line& line : Script::Tokenize(engine::ReadFile(file).value_or(""), report))
    if (line.words[0] == "options") args.insert(args.end(), line.words.begin() + 1, line.words.end());
  return args;
}

/// The launches of one run: a script may ask for more than one.
class Launcher {
 public:
  Launcher(const ProgramOptions& options, engine::ErrorCheck* errors) : options_(options), errors_(errors) {
    Game::AddTypes(types_);
  }

  // Repeats while a launch leaves a restart behind. A non-zero exit code ends the run even then,
  // but the snapshot of a killed game is put back first.
  int Run(const std::function<int(engine::Host&)>& play) {
    do {
      const int exitCode = LaunchOnce(play);
      if (std::exchange(wasKilled_, false)) RestoreSnapshot();
      if (exitCode != 0) return exitCode;
    } while (restart_);
    return 0;
  }

 private:
  /// What carries over to the next launch.
  struct Restart {
    Script::Progress progress;
    int64_t utcMilliseconds;
  };

  int LaunchOnce(const std::function<int(engine::Host&)>& play) {
    constexpr std::chrono::seconds kPatience(3);  // a game that quits still saves
    const std::filesystem::path& data = options_.host.data;
    std::optional<engine::FolderLock> lock;
    if (!options_.game.drive.IsChosen()) lock.emplace(data, kPatience);
    engine::Host host(options_.host, types_);
    // The host still runs, to show the message, but no Game is built that could touch the saved
    // data.
    if (lock && lock->IsTaken()) {
      host.Fail("Tessavin is already running with the saved game in " + std::filesystem::absolute(data).string() +
                ". Close it before you start another one.");
      return play(host);
    }
    Script& script = host.GetScript();
    engine::Clock& clock = host.GetWorld().Get<engine::Clock>();
    // Taking the value out empties restart_, so Run's loop ends unless this launch sets it again.
    if (const std::optional<Restart> restart = std::exchange(restart_, {})) {
      script.progress = restart->progress;
      // A manual clock would begin anew with each host; a real one needs no help.
      if (clock.IsManual()) clock.SetManual(restart->utcMilliseconds);
    }
    AddSteps(host);
    std::optional<Game> game(std::in_place, host, options_.game);
    const int exitCode = play(host);
    // Destroying the game writes its last data, so this must come before the lock is released and
    // while the host is alive.
    game.reset();
    lock.reset();  // all is saved, but the host may still be busy with a shader
    if (wantsRestart_ || (restartsAfterQuit_ && !script.IsOver())) {
      restart_ = Restart{script.progress, clock.UtcMilliseconds()};
      // The step that quit never returned true, so progress still points at it. If "restart" was
      // step 4, the next launch goes on with step 5 instead of restarting forever.
      ++restart_->progress.next;
    }
    wantsRestart_ = false;
    return exitCode;
  }

  void AddSteps(engine::Host& host) {
    Script& script = host.GetScript();
    // Returns false so that no later step runs in the game that is about to quit.
    const auto restart = [this, &host](Script::Context&) {
      wantsRestart_ = true;
      host.Quit();
      return false;
    };
    if (errors_) errors_->AddSteps(script);
    // Does nothing when reached: OptionsInScript has already read these before the first launch.
    script.Add(
        {"options", "OPTION...", "command-line options for the whole run", 1, [](Script::Context&) { return true; }});
    script.Add({"restart", "", "quits and launches again on the same data folder", 0, restart});
    script.Add({"kill", "", "restarts, and loses all that the game saves when it quits", 0,
                [this, restart](Script::Context& context) {
                  // Copied before the quit, so whatever the game saves on its way out is missing
                  // from the snapshot.
                  TakeSnapshot();
                  return restart(context);
                }});
    script.Add({"allow quit", "", "from now on, a game that quits is launched again", 0,
                [this](Script::Context&) { return restartsAfterQuit_ = true; }});
  }

  // A killed process leaves its files as they are at that moment, so a copy of them stands in for the signal.
  std::filesystem::path SnapshotFolder() const {
    // Appends to the folder's full name, so "saves/data" gets a sibling "saves/data.killed", which
    // removing the data folder doesn't touch.
    return std::filesystem::weakly_canonical(options_.host.data) += ".killed";
  }
  void TakeSnapshot() {
    // The copy fails on files that already exist, so leftovers of an earlier snapshot have to go.
    std::filesystem::remove_all(SnapshotFolder());
    std::filesystem::copy(options_.host.data, SnapshotFolder(), std::filesystem::copy_options::recursive);
    wasKilled_ = true;
  }
  void RestoreSnapshot() const {
    const std::filesystem::path snapshot = SnapshotFolder();
    const std::filesystem::path data = std::filesystem::weakly_canonical(options_.host.data);
    // A folder can't be renamed onto one that has content.
    std::filesystem::remove_all(data);
    std::filesystem::rename(snapshot, data);
  }

  // Not copied, so the options must outlive the launcher.
  const ProgramOptions& options_;
  engine::ErrorCheck* errors_;  ///< null without a script
  engine::ComponentTypes types_;
  std::optional<Restart> restart_;
  bool wantsRestart_ = false;
  bool wasKilled_ = false;
  bool restartsAfterQuit_ = false;
};

}  // namespace

ProgramOptions ReadOptions(const std::vector<std::string>& args) {
  ProgramOptions options;
  engine::CommandLine line("./play");
  options.host.AddTo(line);
  options.game.AddTo(line);
  // Taken out so that a path found after parsing must have been given by the user or the script.
  const std::filesystem::path defaultData = std::exchange(options.host.data, {});
  line.ParseOrExit(args);
  if (!options.host.script.empty()) {
    line.ParseOrExit(OptionsInScript(options.host.script));
    // Parsed again, so that the command line wins: "--laps 5" in the script and "--laps 2" typed
    // gives 2 laps.
    line.ParseOrExit(args);
  } else if (!options.host.seed) {
    options.host.seed = std::random_device()();
  }
  options.host.icon = "UI/Icons/tessavin.svg";
  options.host.firstPictures = {"Sprites/Splash/Background"};  // the loading screen has it too
  if (!options.game.drive.IsChosen()) options.host.firstPictures.emplace_back("Sprites/Splash/MenuBackground");
  // A script without a data folder leaves this empty, and RunGame then supplies a temporary one.
  if (!options.host.data.empty() || !options.host.script.empty()) return options;
  options.host.data = defaultData;
  if (options.game.server) {
    options.host.data = FolderOfServer(*options.game.server, defaultData);
    // Has to run before the game creates the folder, or there would be nothing to describe.
    std::fputs(DescribeEarlierFolders(options.host.data).c_str(), stderr);
  }
  return options;
}

int RunGame(ProgramOptions options, const std::function<int(engine::Host&)>& play) try {
  // Declared out here so that the folder lasts through all launches. The "data" subfolder keeps
  // the snapshot beside it inside the temporary folder as well.
  std::optional<engine::TemporaryFolder> scriptData;
  if (options.host.data.empty()) options.host.data = scriptData.emplace("tessavin-script-").Path() / "data";
  std::optional<engine::ErrorCheck> errors;  // spans all launches, with their start-up and shutdown
  if (!options.host.script.empty()) errors.emplace();
  if (const int exitCode = Launcher(options, errors ? &*errors : nullptr).Run(play)) return exitCode;

  if (!errors) return 0;
  const std::vector<std::string> unexpected = errors->TakeUnexpected();
  for (const std::string& error : unexpected) std::fprintf(stderr, "Unexpected error: %s\n", error.c_str());
  // A script that ran to its end still fails if it caused an error it didn't expect.
  return unexpected.empty() ? 0 : 1;
} catch (const std::exception& error) {
  std::fprintf(stderr, "The game can't start: %s\n", error.what());
  return 1;
}

}  // namespace app
