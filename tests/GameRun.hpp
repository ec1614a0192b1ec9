#pragma once
#include <gmock/gmock.h>

#include <thread>

#include "app/Game.hpp"
#include "framework/bus/MessageCenter.hpp"

namespace tests {

/// A fixture that runs the whole game headless, frame by frame or by script steps.
class GameRun : public testing::Test {
 protected:
  GameRun() {
    engine::SetLogSink([this](engine::LogLevel level, std::string_view text) {
      if (level == engine::LogLevel::Error) errors.emplace_back(text);
    });
    options.headless = true;
    options.width = 160;
    options.height = 90;
    options.data = folder;
    app::Game::AddTypes(types);
  }
  ~GameRun() override {
    game.reset();
    host.reset();
    engine::SetLogSink({});
    std::filesystem::remove_all(folder);
  }
  /// Creates the game; it starts in its first frame.
  void Make() {
    host.emplace(options, types);
    // So that no test crosses midnight by accident.
    host->GetWorld().Get<engine::Clock>().SetManual(engine::ToSeconds({2026, 3, 5, 12, 0, 0}) * 1000);
    host->GetWorld().Get<engine::Display>().drawingEnabled = false;  // software rendering would dominate the run
    game.emplace(*host, gameOptions);
    auto& onSend = framework::MessageCenter::Instance().onSend;
    onSend = [this, previous = onSend](std::string_view id, bool isHandled) {
      previous(id, isHandled);
      sent.emplace_back(id);
    };
  }
  /// Runs script steps (tests/README.md), so that a test can mix them with its own checks: ASSERT_TRUE(Play("...")).
  testing::AssertionResult Play(const std::string& steps) {
    if (!game) Make();
    const std::string error = host->RunSteps(steps);
    return error.empty() ? testing::AssertionSuccess() : testing::AssertionFailure() << error;
  }
  /// Runs the game until its tables are loaded.
  void Start() {
    if (!game) Make();
    Until("AllConfigLoadFinish");
  }
  /// As fast as the machine allows, but in real time while the server is awaited, so that no request times out.
  void Frames(int count) {
    for (int i = 0; i < count; ++i) {
      if (std::ranges::any_of(host->awaited, [](const auto& isAwaited) { return isAwaited(); }))
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
      host->GetWorld().Get<engine::Clock>().Advance(0.02);
      host->GetWorld().Frame(0.02f);
    }
  }
  void Seconds(float seconds) { Frames(static_cast<int>(seconds * 50 + 0.5f)); }
  void Until(const std::string& id) {
    UntilTrue([&] { return std::find(sent.begin(), sent.end(), id) != sent.end(); });
    ASSERT_THAT(sent, testing::Contains(id));
  }
  /// Waits for work on other threads, with a timeout that allows for a busy machine.
  void UntilTrue(const std::function<bool()>& done) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(5);
    while (!done()) {
      ASSERT_LT(std::chrono::steady_clock::now(), limit);
      Frames(1);
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("tessavin_run_" + std::to_string(getpid()));
  engine::HostOptions options;
  app::GameOptions gameOptions;
  engine::ComponentTypes types;
  std::optional<engine::Host> host;
  std::optional<app::Game> game;
  std::vector<std::string> sent;    ///< IDs of all bus messages
  std::vector<std::string> errors;  ///< all logged errors
};

}  // namespace tests
