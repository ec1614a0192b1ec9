#include <charconv>
#include <cstdio>
#include <random>
#include <sstream>

#include "app/Game.hpp"
#include "engine/host/CrashHandler.hpp"
#include "engine/host/ErrorCheck.hpp"

/// The words of a script's `options` lines.
static std::vector<std::string> ScriptOptions(const std::filesystem::path& script) {
  std::vector<std::string> options;
  std::istringstream lines(engine::ReadFile(script).value_or(""));
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string word;
    if (!(words >> word) || word != "options") continue;
    while (words >> word && word[0] != '#') options.push_back(word);
  }
  return options;
}

/// What a script's `restart` step carries into the next launch.
struct Restart {
  size_t scriptPosition;
  int64_t utcMilliseconds;
};

/// One launch. It resumes from `restart`, and sets it again if the script asks for another launch.
static int RunGame(const engine::HostOptions& options, const app::GameOptions& gameOptions,
                   const engine::ComponentTypes& types, std::optional<uint32_t> seed, std::optional<Restart>& restart) {
  engine::Host host(options, types);
  engine::Script& script = host.GetScript();
  engine::Clock& clock = host.GetWorld().Get<engine::Clock>();
  if (seed) host.GetWorld().random = engine::Random(*seed);
  if (restart) {
    script.SetPosition(restart->scriptPosition);
    if (clock.IsManual()) clock.SetManual(restart->utcMilliseconds);
    restart.reset();
  }
  script.Add({"options", "OPTION...", "command-line options for the whole run", 1,
              [](engine::Script::Moment&) { return true; }});
  script.Add({"restart", "", "quits and launches again on the same data folder", 0, [&](engine::Script::Moment&) {
                restart = Restart{script.Position() + 1, clock.UtcMilliseconds()};
                host.Quit();
                return false;
              }});
  std::optional<engine::ErrorCheck> errors;
  if (!options.script.empty()) errors.emplace(script);
  int exitCode = 0;
  {
    // Errors logged during shutdown count too.
    app::Game game(host, gameOptions);
    exitCode = host.Run();
  }
  if (exitCode == 0 && errors && !errors->Verify()) return 1;
  return exitCode;
}

int main(int count, char** arguments) {
  engine::InstallCrashHandler();
  engine::HostOptions options;
  app::GameOptions gameOptions;
  bool help = false;
  engine::CommandLine line;
  options.AddTo(line);
  gameOptions.AddTo(line);
  std::optional<uint32_t> seed;
  line.Add({"--seed", "N", "seeds the random number generator; scripts default to a fixed seed",
            [&](const std::string& value) {
              const char* last = value.data() + value.size();
              const auto [end, error] = std::from_chars(value.data(), last, seed.emplace());
              return error == std::errc() && end == last;
            }});
  line.Add({"--help", "", "this list", [&](const std::string&) { return help = true; }});
  const std::vector<std::string> words(arguments + 1, arguments + count);
  std::string fault = line.Read(words);
  if (fault.empty() && !options.script.empty()) fault = line.Read(ScriptOptions(options.script));
  if (fault.empty()) fault = line.Read(words);  // the command line overrides the script
  if (help) {
    std::printf("Usage: ./play [OPTIONS]\n%s", line.Help().c_str());
    return 0;
  }
  if (!fault.empty()) {
    std::fprintf(stderr, "%s\n", fault.c_str());
    return 1;
  }

  try {
    engine::ComponentTypes types;
    app::Game::AddTypes(types);
    if (!seed && options.script.empty()) seed = std::random_device()();
    std::optional<Restart> restart;
    int exitCode = 0;
    do {
      exitCode = RunGame(options, gameOptions, types, seed, restart);
    } while (exitCode == 0 && restart);
    return exitCode;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "The game can't start: %s\n", error.what());
    return 1;
  }
}
