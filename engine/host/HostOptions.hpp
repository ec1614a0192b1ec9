#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/cli/CommandLine.hpp"
#include "engine/math/Rect.hpp"
#include "engine/storage/Files.hpp"

namespace engine {

/// The engine's command-line options.
struct HostOptions {
  bool headless = false;          ///< no window and no audio device
  std::filesystem::path capture;  ///< screenshot to save once loading has finished; the game then exits
  std::filesystem::path record;   ///< WAV file that replaces the audio device
  int width = 1920;
  int height = 1080;
  std::optional<Rect> safeArea;  ///< in pixels from the lower left corner; default: the whole screen
  std::filesystem::path data = UserDataFolder();
  std::filesystem::path script;
  std::optional<uint32_t> seed;  ///< without one, the world's generators keep their fixed default seeds

  std::string icon;                        ///< the window's: a coloured SVG drawing in the packaged folder
  std::vector<std::string> firstPictures;  ///< full-screen ones, loaded on other threads while the display opens

  void AddTo(CommandLine& line);
};

}  // namespace engine
