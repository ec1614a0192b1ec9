#include <cstdio>
#include <filesystem>
#include <map>

#include "workshop/Commands.hpp"
#include "workshop/LapScene.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

namespace {

/// One sheet for each environment that has tracks, named by its scene: all its laps from the driver's seat.
void DrawEnvironmentSheets(const std::filesystem::path& folder) {
  constexpr int kColumns = 4, kPlaces = 2 * kColumns;  // along each lap
  std::map<std::string, std::vector<engine::Asset<engine::Picture>>> sheets;
  for (const TrackPlace& place : BuiltTracks()) {
    SceneStage stage(640, 360, {});
    LapScene scene(stage, place, 4);
    for (int i = 0; i < kPlaces; ++i) {
      scene.Draw(scene.Length() * static_cast<float>(i) / kPlaces - 60, LapScene::View::Seat);
      sheets[place.scene].push_back(stage.display->Capture());
    }
  }
  for (const auto& [scene, pictures] : sheets) {
    const std::string file = folder / (scene + ".png");
    WriteSheet(file, pictures, kColumns);
    std::printf("%s: %zu tracks\n", file.c_str(), pictures.size() / kPlaces);
  }
}

}  // namespace

/// Where no cars are named, the environments' sheets are laid beside that of the cars.
int DrawCarsAndEnvironments(Words words) {
  if (const int fault = DrawCars(words)) return fault;
  if (words.empty()) DrawEnvironmentSheets({});
  if (words.size() == 2 && words[0] == "--out") DrawEnvironmentSheets(std::filesystem::path(words[1]).parent_path());
  return 0;
}

}  // namespace workshop
