#include "app/Program.hpp"

#include <cstdio>
#include <random>

#include "engine/host/ErrorCheck.hpp"

namespace app {
namespace {

using engine::Script;

std::vector<std::string> OptionsInScript(const std::filesystem::path& file) {
  engine::Report report{file.string(), {}};  // the host reports a script's errors when it loads it
  std::vector<std::string> args;
  for (const Script::Line& line : Script::Tokenize(engine::ReadFile(file).value_or(""), report))
    if (line.words[0] == "options") args.insert(args.end(), line.words.begin() + 1, line.words.end());
  return args;
}

/// User IDs start at 1 on every server, and local files go by them, so each server gets a folder of its own.
std::filesystem::path DataFolderFor(const std::optional<engine::Endpoint>& server, const std::filesystem::path& base) {
  return server ? base / "servers" / (server->host + "_" + std::to_string(server->port)) : base;
}

/// What the step `restart` carries over to the next launch.
struct Restart {
  Script::Progress progress;
  int64_t utcMilliseconds;
};

/// One launch. It resumes from `restart`, and sets it again if the script asks for another launch.
int LaunchOnce(const ProgramOptions& options, const engine::ComponentTypes& types,
               std::optional<engine::ErrorCheck>& errors, std::optional<Restart>& restart) {
  engine::Host host(options.host, types);
  Script& script = host.GetScript();
  engine::Clock& clock = host.GetWorld().Get<engine::Clock>();
  if (restart) {
    script.progress = restart->progress;
    if (clock.IsManual()) clock.SetManual(restart->utcMilliseconds);
    restart.reset();
  }
  if (errors) errors->AddSteps(script);
  script.Add(
      {"options", "OPTION...", "command-line options for the whole run", 1, [](Script::Context&) { return true; }});
  script.Add({"restart", "", "quits and launches again on the same data folder", 0, [&](Script::Context&) {
                restart = Restart{script.progress, clock.UtcMilliseconds()};
                ++restart->progress.next;
                host.Quit();
                return false;
              }});
  const Game game(host, options.game);
  return host.Run();
}

}  // namespace

ProgramOptions ReadOptions(const std::vector<std::string>& args) {
  ProgramOptions options;
  engine::CommandLine line("./play");
  options.host.AddTo(line);
  options.game.AddTo(line);
  const std::filesystem::path defaultData = std::exchange(options.host.data, {});
  line.ParseOrExit(args);
  if (!options.host.script.empty()) {
    line.ParseOrExit(OptionsInScript(options.host.script));
    line.ParseOrExit(args);
  } else if (!options.host.seed) {
    options.host.seed = std::random_device()();
  }
  if (options.host.data.empty()) options.host.data = DataFolderFor(options.game.server, defaultData);
  return options;
}

int RunGame(const ProgramOptions& options) try {
  std::optional<engine::ErrorCheck> errors;  // spans all launches, with their start-up and shutdown
  if (!options.host.script.empty()) errors.emplace();
  engine::ComponentTypes types;
  Game::AddTypes(types);
  std::optional<Restart> restart;
  do {
    if (const int exitCode = LaunchOnce(options, types, errors, restart)) return exitCode;
  } while (restart);

  if (!errors) return 0;
  const std::vector<std::string> unexpected = errors->TakeUnexpected();
  for (const std::string& error : unexpected) std::fprintf(stderr, "Unexpected error: %s\n", error.c_str());
  return unexpected.empty() ? 0 : 1;
} catch (const std::exception& error) {
  std::fprintf(stderr, "The game can't start: %s\n", error.what());
  return 1;
}

}  // namespace app
