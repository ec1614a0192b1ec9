#pragma once
#include <filesystem>
#include <optional>

#include "engine/host/CommandLine.hpp"
#include "engine/math/Rect.hpp"
#include "engine/storage/Files.hpp"

namespace engine {

/// The engine's command-line options.
struct HostOptions {
  bool headless = false;          ///< no window and no sound card
  std::filesystem::path capture;  ///< screenshot to save once loading has finished; the game then exits
  std::filesystem::path record;   ///< WAV file that replaces the audio device
  int width = 1920, height = 1080;
  std::optional<Rect> safeArea;  ///< pixels from the lower left corner; else the whole screen
  std::filesystem::path data = UserDataFolder();
  std::filesystem::path script;

  void AddTo(CommandLine& line);
};

}  // namespace engine
