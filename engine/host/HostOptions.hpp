#pragma once
#include <filesystem>
#include <optional>

#include "engine/host/CommandLine.hpp"
#include "engine/math/Rect.hpp"
#include "engine/storage/Files.hpp"

namespace engine {

/// How the game runs; the player's words on the command line.
struct HostOptions {
  bool headless = false;          ///< no window and no sound card
  std::filesystem::path capture;  ///< a picture to write once nothing loads any more; then the game ends
  std::filesystem::path record;   ///< takes the sound instead of a sound card
  int width = 1920, height = 1080;
  std::optional<Rect> safeArea;  ///< pixels from the lower left corner; else the whole screen
  std::filesystem::path data = UserDataFolder();
  std::filesystem::path script;

  void AddTo(CommandLine& line);
};

}  // namespace engine
