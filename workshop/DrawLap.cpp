#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <sstream>

#include "engine/host/CommandLine.hpp"
#include "workshop/Commands.hpp"
#include "workshop/LapScene.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

namespace {

struct LapOptions {
  std::string out = "lap.png";
  LapScene::View view = LapScene::View::Chase;
  std::vector<float> places;  ///< m
  int width = 640, height = 360, samples = 4, columns = 4, every = 200, cars = 8, frames = 1;

  /// What is wrong with the words; empty when all is well.
  std::string Read(Words words) {
    const auto number = [](int& to, int least) {
      return [&to, least](const std::string& value) { return (to = std::atoi(value.c_str())) >= least; };
    };
    CommandLine line;
    line.Add({"--out", "FILE.png", "the sheet", [&](const std::string& value) { return !(out = value).empty(); }});
    line.Add({"--view", "chase|seat|front|poster|above|plan", "from where", [&](const std::string& value) {
                const auto found = std::ranges::find(LapScene::kViewNames, value);
                view = static_cast<LapScene::View>(found - LapScene::kViewNames.begin());
                return found != LapScene::kViewNames.end();
              }});
    line.Add({"--at", "METRES,...", "places along the lap", [&](const std::string& value) {
                std::istringstream list(value);
                for (std::string one; std::getline(list, one, ',');)
                  places.push_back(std::strtof(one.c_str(), nullptr));
                return !places.empty();
              }});
    line.Add({"--every", "METRES", "without --at: the whole lap in such steps", number(every, 1)});
    line.Add({"--size", "WIDTHxHEIGHT", "of each picture", [&](const std::string& value) {
                return std::sscanf(value.c_str(), "%dx%d", &width, &height) == 2 && width > 0 && height > 0;
              }});
    line.Add({"--columns", "N", "pictures beside each other", number(columns, 1)});
    line.Add({"--samples", "N", "0: as it is drawn without a graphics card", number(samples, 0)});
    line.Add({"--cars", "N", "on the road", number(cars, 0)});
    line.Add({"--frames", "N", "drawn at each place, a metre apart; the last one is kept", number(frames, 1)});
    const std::string fault = line.Read(words);
    return fault.empty() ? fault : fault + "\n" + line.Help();
  }
};

}  // namespace

/// Draws a track as one sees it from behind a car, from its seat, or from above; several places beside each other.
int DrawLap(Words words) {
  const std::vector<TrackPlace> tracks = BuiltTracks();
  const auto track = std::ranges::find(tracks, words.empty() ? "" : words[0], &TrackPlace::track);
  if (track == tracks.end()) {
    std::fputs("Name one of these tracks:\n", stderr);
    for (const TrackPlace& one : tracks) std::fprintf(stderr, "  %s\n", one.track.c_str());
    return 1;
  }
  LapOptions options;
  if (const std::string fault = options.Read(words.subspan(1)); !fault.empty())
    return std::fputs(fault.c_str(), stderr), 1;

  SceneStage stage(options.width, options.height,
                   options.samples ? DrawQuality{.samples = options.samples} : kSoftwareQuality);
  LapScene scene(stage, *track, options.cars);
  if (options.view == LapScene::View::Plan) options.places = {0};
  if (options.places.empty())
    for (float along = 0; along < scene.Length(); along += static_cast<float>(options.every))
      options.places.push_back(along);
  std::vector<Asset<Picture>> pictures;
  for (const float place : options.places) {
    for (int frame = 0; frame < options.frames; ++frame) scene.Draw(place + static_cast<float>(frame), options.view);
    pictures.push_back(stage.display->Capture());
  }
  WriteSheet(options.out, pictures, options.columns);
  std::printf("%s: %zu pictures\n", options.out.c_str(), pictures.size());
  return 0;
}

}  // namespace workshop
