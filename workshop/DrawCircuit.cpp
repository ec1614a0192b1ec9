/*
 * Plays a race scene for a number of frames at 60 per second, times each one, then writes the last
 * as a picture and prints the median time with the renderer's counts.
 */
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "engine/storage/Files.hpp"
#include "workshop/Commands.hpp"
#include "workshop/RaceScene.hpp"

namespace workshop {

int DrawCircuit(Words words) {
  std::string out = "circuit.png";
  int view = 0, frames = 60, samples = 4, width = 1280, height = 720;
  // Words are read in pairs of option and value. An unknown option is passed over with its value,
  // and so is a last word without a partner.
  for (size_t i = 0; i + 1 < words.size(); i += 2) {
    const std::string& word = words[i + 1];
    if (words[i] == "--out") out = word;
    if (words[i] == "--view") view = std::clamp(std::atoi(word.c_str()), 0, 2);
    if (words[i] == "--frames") frames = std::max(1, std::atoi(word.c_str()));
    if (words[i] == "--samples") samples = std::atoi(word.c_str());
    if (words[i] == "--size") std::sscanf(word.c_str(), "%dx%d", &width, &height);
  }
  SceneStage stage(width, height, {1024, samples});
  RaceScene race(stage);
  std::vector<double> times;
  for (int frame = 0; frame < frames; ++frame) {
    race.Show(static_cast<float>(frame) / 60, static_cast<RaceScene::View>(view));
    const auto begun = std::chrono::steady_clock::now();
    stage.world.Frame(1.0f / 60);
    // The last frame isn't shown, because Capture reads it below; 60 frames make 59 calls.
    if (frame + 1 < frames) stage.display->Show();
    times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begun).count());
  }
  if (!engine::WriteFile(out, stage.display->Capture()->ToPng())) return 1;
  std::sort(times.begin(), times.end());
  const engine::Renderer::Figures& figures = stage.renderer.LastFrame();
  // With 60 times this is index 30, the upper of the two middle ones. At least one frame is
  // enforced above, so the index is valid.
  std::printf("%s: median frame %.1f ms, %d meshes, %d triangles\n", out.c_str(), times[times.size() / 2],
              figures.meshes, figures.triangles);
  return 0;
}

}  // namespace workshop
