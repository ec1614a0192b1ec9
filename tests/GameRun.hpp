#pragma once
#include <gmock/gmock.h>

#include <thread>

#include "app/Game.hpp"
#include "framework/bus/MessageCenter.hpp"

namespace tests {

/// The whole program without a window, driven frame by frame.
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
  /// The program before its first frame, in which it starts.
  void Make() {
    host.emplace(options, types);
    host->GetWorld().Get<engine::Display>().drawingEnabled = false;  // drawing would take most of the time
    game.emplace(*host, gameOptions);
    framework::MessageCenter::Instance().onSend = [this](std::string_view id) { sent.emplace_back(id); };
  }
  /// The program until its tables are in.
  void Start() {
    if (!game) Make();
    Until("AllConfigLoadFinish");
  }
  void Frames(int count) {
    for (int i = 0; i < count; ++i) host->GetWorld().Frame(0.02f);
  }
  void Seconds(float seconds) { Frames(static_cast<int>(seconds * 50 + 0.5f)); }
  void Until(const std::string& id) {
    UntilTrue([&] { return std::find(sent.begin(), sent.end(), id) != sent.end(); });
    ASSERT_THAT(sent, testing::Contains(id));
  }
  /// For what other threads must do first; however busy the machine is.
  void UntilTrue(const std::function<bool()>& done) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(1);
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
  std::vector<std::string> sent, errors;
};

}  // namespace tests
