#include "engine/host/HostOptions.hpp"

#include <algorithm>
#include <cstdio>

namespace engine {

constexpr int kLongestSide = 8192;  // pixels; what graphics drivers can be relied on for

void HostOptions::AddTo(CommandLine& line) {
  const auto path = [](std::filesystem::path& to) {
    return [&to](const std::string& value) {
      to = value;
      return !value.empty();
    };
  };
  line.Add(
      {"--headless", "", "runs without window and sound card", [this](const std::string&) { return headless = true; }});
  line.Add({"--capture", "FILE.png", "saves a screenshot once loading and the script have finished, then exits",
            path(capture)});
  line.Add({"--record", "FILE.wav", "records the audio output and saves it on exit", path(record)});
  line.Add({"--size", "WIDTHxHEIGHT", "screen resolution in pixels: 1280x720", [this](const std::string& value) {
              int end = 0;
              return std::sscanf(value.c_str(), "%5dx%5d%n", &width, &height, &end) == 2 && width > 0 && height > 0 &&
                     std::max(width, height) <= kLongestSide && end == static_cast<int>(value.size());
            }});
  line.Add({"--safe-area", "X,Y,WIDTH,HEIGHT", "screen area clear of notches, in pixels: 90,0,2310,1080",
            [this](const std::string& value) {
              Rect& area = safeArea.emplace();
              int end = 0;
              return std::sscanf(value.c_str(), "%f,%f,%f,%f%n", &area.x, &area.y, &area.width, &area.height, &end) ==
                         4 &&
                     end == static_cast<int>(value.size()) && area.x >= 0 && area.y >= 0 && area.width > 0 &&
                     area.height > 0;
            }});
  line.Add({"--data", "FOLDER", "save data folder; default: " + data.string(), path(data)});
  line.Add(
      {"--script", "FILE", "runs a scripted flow, one step per line; the step 'help' lists the steps", path(script)});
}

}  // namespace engine
