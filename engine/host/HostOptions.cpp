#include "engine/host/HostOptions.hpp"

#include <algorithm>
#include <cstdio>

namespace engine {

constexpr int kLongestSide = 8192;  // pixels; what graphics drivers can be relied on for

void HostOptions::AddTo(CommandLine& line) {
  const auto path = [](std::filesystem::path& to) {
    return [&to](const std::string& value) { to = value; return !value.empty(); };
  };
  line.Add(
      {"--headless", "", "runs without window and sound card", [this](const std::string&) { return headless = true; }});
  line.Add({"--capture", "FILE.png",
            "draws until nothing loads any more and a script is over, writes the picture, and ends", path(capture)});
  line.Add({"--record", "FILE.wav", "keeps what would be heard, and writes it when the game ends", path(record)});
  line.Add({"--size", "WIDTHxHEIGHT", "of the screen in pixels: 1280x720", [this](const std::string& value) {
              int end = 0;
              return std::sscanf(value.c_str(), "%5dx%5d%n", &width, &height, &end) == 2 && width > 0 && height > 0 &&
                     std::max(width, height) <= kLongestSide && end == static_cast<int>(value.size());
            }});
  line.Add({"--safe-area", "X,Y,WIDTH,HEIGHT", "what no notch covers, in pixels: 90,0,2310,1080",
            [this](const std::string& value) {
              Rect& area = safeArea.emplace();
              int end = 0;
              return std::sscanf(value.c_str(), "%f,%f,%f,%f%n", &area.x, &area.y, &area.width, &area.height, &end) ==
                         4 &&
                     end == static_cast<int>(value.size()) && area.x >= 0 && area.y >= 0 && area.width > 0 &&
                     area.height > 0;
            }});
  line.Add({"--data", "FOLDER", "for the player's data, instead of " + data.string(), path(data)});
  line.Add({"--script", "FILE", "plays by itself, one step a line; 'help' as a step lists them", path(script)});
}

}  // namespace engine
