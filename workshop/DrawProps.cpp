/*
 * Photographs the .glb models of one folder one at a time on a shared stage, and puts them in a
 * contact sheet whose order matches the list of names it prints.
 */
#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "engine/render/Scatter.hpp"
#include "engine/storage/Files.hpp"
#include "workshop/Commands.hpp"
#include "workshop/SceneStage.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT

/// Renders a contact sheet of the scenery models in one folder.
int DrawProps(Words words) {
  std::string folder = "Common";
  std::string out = "props.png";
  CommandLine line("./lab props");
  line.AddArgument("FOLDER", "a folder in content/surroundings; default: Common", CommandLine::Text(folder));
  line.AddArgument("FILE.png", "the contact sheet", CommandLine::Text(out));
  line.ParseOrExit(words);
  SceneStage stage(320, 240, {});
  if (const auto scene = stage.resources.Load<Template>("Scenes/GreenLandsScene")) stage.world.Copy(scene->Root());
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(PackagedFolder() / "Surroundings" / folder))
    if (entry.path().extension() == ".glb") names.push_back(entry.path().stem());
  // A directory is listed in no particular order; sorting keeps the sheet the same from run to
  // run.
  std::sort(names.begin(), names.end());
  Object& shown = stage.world.Create("Model");
  std::vector<Asset<Picture>> pictures;
  for (const std::string& name : names) {
    Scatter& scatter = shown.Add<Scatter>();
    scatter.model = stage.resources.Load<ModelFile>("Surroundings/" + folder + "/" + name);
    scatter.places = {{}};
    const Box& box = scatter.model->nodes.at(0).mesh->GetBounds();
    // Scales the camera's distance to the model, by its height or three quarters of its width,
    // whichever is greater. A box 4 wide and 1 high gives 3, so the camera stands 2.85 to the side
    // of its centre, 2.25 up and 5.7 in front of its nearest face.
    const float size = std::max(box.high.y, box.Size().x * 0.75f);
    stage.LookFrom(Vec3{box.Centre().x + size * 0.95f, size * 0.75f, size * 1.9f + box.high.z},
                   {box.Centre().x, box.high.y * 0.45f, 0});
    stage.display->Show();
    stage.world.Frame(0.02f);
    pictures.push_back(stage.display->Capture());
    // Takes the model away again, so that the next picture doesn't show both.
    shown.Remove(scatter);
  }
  if (pictures.empty()) return 1;
  WriteSheet(out, pictures, 6);
  // Six names per line, like the six columns of the sheet, so each name has the same place as its
  // picture.
  for (size_t i = 0; i < names.size(); ++i) std::printf("%s%s", names[i].c_str(), i % 6 == 5 ? "\n" : "  ");
  std::printf("\n");
  return 0;
}

}  // namespace workshop
