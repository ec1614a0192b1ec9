/*
 * Lets a bot play through the story without a window, as a test of the whole game. The command
 * line fills the host's options, a log sink counts errors, and Play then drives the bot against
 * the running host. Success needs both a bot that reached its goal and a log without errors. The
 * host and the game live in an inner block, so that they are gone before the sink is restored and
 * a temporary saved game is deleted.
 */
#include <unistd.h>

#include <cstdio>

#include "app/Game.hpp"
#include "engine/render/Display.hpp"
#include "tests/Playthrough.hpp"
#include "workshop/Commands.hpp"

namespace workshop {
namespace {

/// Returns whether the bot reached its goal.
bool Play(engine::Host& host, bool isFirstLaunch, int eventCount, const std::string& failureCapture) {
  tests::Playthrough bot(host, [](const std::string& line) {
    std::puts(line.c_str());
    std::fflush(stdout);
  });
  try {
    bot.LogIn(isFirstLaunch);
    // Zero means that --events was not given, and the bot then plays the full length of the story.
    bot.WinEvents(eventCount ? eventCount : bot.StoryLength());
  } catch (const std::exception& error) {
    std::printf("Stuck after %d races: %s\n", bot.Races(), error.what());
    // The capture has to happen here, while the host still shows the screen on which the bot got
    // stuck.
    if (!failureCapture.empty()) std::puts(host.RunSteps("capture " + failureCapture).c_str());
    return false;
  }
  std::printf("Won a medal in every event, in %d races\n", bot.Races());
  return true;
}

}  // namespace

int PlayCareer(Words words) {
  std::string data;
  std::string failureCapture;
  int eventCount = 0;
  int seed = 1;
  CommandLine line("./lab playthrough");
  line.Add({"--events", "N", "stops after the story's first N events", CommandLine::Number(eventCount, 1)});
  line.Add({"--seed", "N", "of the game's random numbers", CommandLine::Number(seed, 0)});
  line.Add({"--data", "DIR", "keeps the saved game there, and continues one", CommandLine::Text(data)});
  line.Add({"--capture", "FILE.png", "saves a screenshot if the bot gets stuck", CommandLine::Text(failureCapture)});
  line.ParseOrExit(words);

  engine::HostOptions options;
  options.headless = true;
  options.width = 960;
  options.height = 540;
  options.seed = seed;
  options.data = data;
  // The process id keeps runs that take place at the same time out of each other's folders.
  if (data.empty())
    options.data = std::filesystem::temp_directory_path() / ("tessavin-playthrough-" + std::to_string(getpid()));
  // Checked before the host and the game start, so it tells what an earlier run has left behind.
  const bool isFirstLaunch = !std::filesystem::exists(options.data / "server");

  std::atomic<int> errorCount = 0;
  const engine::LogSink previousSink = engine::SetLogSink([&](engine::LogLevel level, std::string_view text) {
    if (level != engine::LogLevel::Error) return;
    ++errorCount;
    std::printf("Logged error: %.*s\n", static_cast<int>(text.size()), text.data());
  });
  bool isWon = false;
  {
    engine::ComponentTypes types;
    app::Game::AddTypes(types);
    engine::Host host(options, types);
    host.GetWorld().Get<engine::Display>().drawingEnabled = false;
    const app::Game game(host, {});
    isWon = Play(host, isFirstLaunch, eventCount, failureCapture);
  }
  // The sink refers to errorCount on this stack, so it must not outlive the function.
  engine::SetLogSink(previousSink);
  if (data.empty()) std::filesystem::remove_all(options.data);
  return isWon && errorCount == 0 ? 0 : 1;
}

}  // namespace workshop
