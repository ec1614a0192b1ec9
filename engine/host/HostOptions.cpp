/*
 * Binds the command-line switches to the fields of HostOptions. The options write into the object
 * itself while the line is parsed, so it has to stay in place until parsing is over. Fields whose
 * switch isn't given keep their defaults.
 */
#include "engine/host/HostOptions.hpp"

namespace engine {

void HostOptions::AddTo(CommandLine& line) {
  const auto readSafeArea = [this](const std::string& value) {
    std::vector<float> numbers;
    if (!CommandLine::Numbers(numbers)(value) || numbers.size() != 4) return false;
    safeArea = Rect{numbers[0], numbers[1], numbers[2], numbers[3]};
    // The corner may lie at 0, but an empty or negative size is refused: 90,0,-5,720 fails on its
    // width.
    return safeArea->x >= 0 && safeArea->y >= 0 && safeArea->width > 0 && safeArea->height > 0;
  };
  const auto readSeed = [this](const std::string& value) {
    seed = ParseNumber<uint32_t>(value);
    return seed.has_value();
  };
  line.AddFlag("--headless", "runs without a window or an audio device", headless);
  line.Add({"--capture", "FILE.png", "saves a screenshot once loading and the script have finished, then exits",
            CommandLine::Text(capture)});
  line.Add({"--record", "FILE.wav", "records the audio output and saves it on exit", CommandLine::Text(record)});
  line.Add({"--size", "WIDTHxHEIGHT", "screen resolution in pixels: 1280x720", CommandLine::Resolution(width, height)});
  line.Add(
      {"--safe-area", "X,Y,WIDTH,HEIGHT", "screen area clear of notches, in pixels: 90,0,2310,1080", readSafeArea});
  // The help text is put together here, so it names the folder that is set before parsing.
  line.Add({"--data", "FOLDER", "save data folder; default: " + data.string() + ", for scripts a temporary one",
            CommandLine::Text(data)});
  line.Add({"--script", "FILE", "runs a scripted flow, one step per line; the step 'help' lists the steps",
            CommandLine::Text(script)});
  line.Add({"--seed", "N", "random seed; default: a fixed one for scripts, otherwise from the system", readSeed});
}

}  // namespace engine
