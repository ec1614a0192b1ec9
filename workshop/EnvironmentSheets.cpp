/*
 * Draws every built track on a fresh stage, gathers its eight pictures under the name of its
 * scene, and then writes one sheet per scene.
 */
#include "workshop/EnvironmentSheets.hpp"

#include <cstdio>
#include <map>

#include "workshop/LapScene.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

void DrawEnvironmentSheets(const std::filesystem::path& folder) {
  constexpr int kColumns = 4;  // along each lap
  constexpr int kShots = 2 * kColumns;
  std::map<std::string, std::vector<engine::Asset<engine::Picture>>> sheets;
  for (const TrackEntry& track : BuiltTracks()) {
    SceneStage stage(640, 360, {});
    LapScene scene(stage, track, 4);
    for (int i = 0; i < kShots; ++i) {
      // The shots are an eighth of a lap apart. The first is at -60 m, which LapScene::PoseAt
      // wraps to the end of the lap.
      scene.Draw(scene.Length() * static_cast<float>(i) / kShots - 60, LapScene::View::Seat);
      sheets[track.scene].push_back(stage.display->Capture());
    }
  }
  for (const auto& [scene, pictures] : sheets) {
    const std::string file = folder / (scene + ".png");
    WriteSheet(file, pictures, kColumns);
    std::printf("%s: %zu tracks\n", file.c_str(), pictures.size() / kShots);
  }
}

}  // namespace workshop
