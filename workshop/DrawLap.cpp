/*
 * Draws one track from a series of points along its lap and joins the pictures into a contact
 * sheet. The options are parsed first, then the track is looked up by name among the built ones,
 * and only then are the stage and scene set up. Each distance is drawn for one or more frames, of
 * which the last is captured.
 */
#include <algorithm>
#include <cstdio>

#include "workshop/Commands.hpp"
#include "workshop/LapScene.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT

namespace {

struct LapOptions {
  std::string out = "lap.png";
  LapScene::View view = LapScene::View::Chase;
  std::vector<float> distances;  ///< m along the lap
  std::string track;
  int width = 640;
  int height = 360;
  int samples = 4;
  int columns = 4;
  int every = 200;
  int cars = 8;
  int frames = 1;

  void ParseOrExit(Words words) {
    // The index of the name becomes the enum's value, so kViewNames must list the views in the
    // order of LapScene::View. False reports a name that isn't in the list.
    const auto readView = [this](const std::string& value) {
      const auto found = std::ranges::find(LapScene::kViewNames, value);
      view = static_cast<LapScene::View>(found - LapScene::kViewNames.begin());
      return found != LapScene::kViewNames.end();
    };
    CommandLine line("./lab lap");
    line.AddArgument("TRACK", "the name of its level map", CommandLine::Text(track));
    line.Add({"--out", "FILE.png", "the contact sheet", CommandLine::Text(out)});
    line.Add({"--view", "chase|seat|front|poster|menu|above|plan", "the camera", readView});
    line.Add({"--at", "METRES,...", "distances along the lap", CommandLine::Numbers(distances)});
    // The lower bound of 1 matters: DrawLap advances by this interval, and with 0 its loop would
    // never end.
    line.Add({"--every", "METRES", "without --at: the whole lap at this interval", CommandLine::Number(every, 1)});
    line.Add({"--size", "WIDTHxHEIGHT", "of each image", CommandLine::Resolution(width, height)});
    line.Add({"--columns", "N", "images per row", CommandLine::Number(columns, 1)});
    line.Add(
        {"--samples", "N", "MSAA samples; 0 selects the software rendering quality", CommandLine::Number(samples, 0)});
    line.Add({"--cars", "N", "cars on the road", CommandLine::Number(cars, 0)});
    line.Add({"--frames", "N", "frames per image, a metre apart; the last is kept", CommandLine::Number(frames, 1)});
    line.ParseOrExit(words);
  }
};

}  // namespace

/// Renders a contact sheet of a track from several points along the lap.
int DrawLap(Words words) {
  LapOptions options;
  options.ParseOrExit(words);
  const std::vector<TrackEntry> tracks = BuiltTracks();
  const auto track = std::ranges::find(tracks, options.track, &TrackEntry::track);
  if (track == tracks.end()) {
    std::fputs("Name one of these tracks. A new one needs its row in content/tables/LevelMapConfig.csv.\n", stderr);
    for (const TrackEntry& one : tracks) std::fprintf(stderr, "  %s\n", one.track.c_str());
    return 1;
  }

  SceneStage stage(options.width, options.height,
                   options.samples ? DrawQuality{.samples = options.samples} : kSoftwareQuality);
  LapScene scene(stage, *track, options.cars);
  // A plan needs just one picture, so this view overrides --at and --every.
  if (options.view == LapScene::View::Plan) options.distances = {0};
  // A lap of 1000 m at the default 200 m gives 0, 200, 400, 600 and 800. The end is left out, as
  // it is the start again.
  if (options.distances.empty())
    for (float along = 0; along < scene.Length(); along += static_cast<float>(options.every))
      options.distances.push_back(along);
  std::vector<Asset<Picture>> pictures;
  for (const float distance : options.distances) {
    // The earlier frames lead up to the kept one: with three frames at 100 m the scene is drawn at
    // 100, 101 and 102, and 102 is captured.
    for (int frame = 0; frame < options.frames; ++frame) scene.Draw(distance + static_cast<float>(frame), options.view);
    pictures.push_back(stage.display->Capture());
  }
  WriteSheet(options.out, pictures, options.columns);
  std::printf("%s: %zu pictures\n", options.out.c_str(), pictures.size());
  return 0;
}

}  // namespace workshop
