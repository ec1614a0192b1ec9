#include "workshop/EnvironmentSheets.hpp"

#include <cstdio>
#include <map>

#include "workshop/LapScene.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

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

}  // namespace workshop
