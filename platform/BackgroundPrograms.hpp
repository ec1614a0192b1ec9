#pragma once
#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/Singleton.hpp"

namespace platform {

/// Runs child processes without a shell and without blocking the game.
class BackgroundPrograms : public framework::ManagerSingleton<BackgroundPrograms> {
 public:
  /// Receives the standard output, or nullopt if the program failed or timed out. Called on the main thread.
  using OutputCallback = std::function<void(const std::optional<std::string>& output)>;

  void Run(std::vector<std::string> command, std::chrono::seconds timeout, OutputCallback done);
  bool IsAnyRunning() const { return running_ > 0; }

 private:
  int running_ = 0;
};

}  // namespace platform
