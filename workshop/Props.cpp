/*
 * Photographs the models of one folder in turn and puts the pictures on a single sheet. One scene,
 * one camera and one object serve for all of them: for each name the object gets a Scatter with
 * that model, the camera is fitted to its bounds, a frame is rendered and captured, and the
 * Scatter is removed again. The names are printed in the order of the pictures.
 */
#include <cstdio>
#include <filesystem>

#include "engine/host/Host.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/Scatter.hpp"
#include "workshop/Commands.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

/// Draws every model of a folder of the surroundings by itself, from its front.
int DrawProps(Words words) {
  const std::string folder = words.empty() ? "Common" : words[0], out = words.size() > 1 ? words[1] : "props.png";
  const auto display = Display::Headless(320, 240);
  ComponentTypes types;
  Host::AddTypes(types);
  Resources resources(PackagedFolder());
  Renderer::Teach(resources);
  const Templates templates(types, resources);
  World world(types);
  world.AddSystem<Renderer>(*display).SetQuality({1024, 4});
  const auto scene =
      resources.Load<Template>("Scenes/" + (folder == "OceanCity" ? folder : std::string("GreenLands")) + "Scene");
  if (!scene) return 1;
  world.EnterScene(scene->Root());
  Object& eye = world.Create("Camera");
  eye.tag = "MainCamera";
  eye.Add<Camera>().fieldOfView = 40;
  Object& shown = world.Create("Model");

  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(PackagedFolder() / "Surroundings" / folder))
    if (entry.path().extension() == ".glb") names.push_back(entry.path().stem());
  // A directory is listed in no particular order; sorting makes the sheet the same each time.
  std::sort(names.begin(), names.end());
  std::vector<Asset<Picture>> pictures;
  for (const std::string& name : names) {
    Scatter& scatter = shown.Add<Scatter>();
    scatter.model = resources.Load<ModelFile>("Surroundings/" + folder + "/" + name);
    scatter.places = {{}};
    const Mesh::Bounds& box = scatter.model->nodes.at(0).mesh->GetBounds();
    // The larger of the height and three quarters of the width sets the distance: 4 high and 12
    // wide gives 9, 4 high and 2 wide gives 4.
    const float size = std::max(box.high.y, box.Size().x * 0.75f);
    eye.SetPosition(Vec3{box.Centre().x, 0, 0} + Vec3{size * 0.75f, size * 0.62f, size * 1.35f + box.high.z});
    eye.LookAt({box.Centre().x, box.high.y * 0.45f, 0});
    world.Frame(0.02f);
    pictures.push_back(display->Capture());
    // Otherwise this model would still stand in the next one's picture.
    shown.Remove(scatter);
  }
  WriteSheet(out, pictures, 6);
  for (size_t i = 0; i < names.size(); ++i) std::printf("%s%s", names[i].c_str(), i % 6 == 5 ? "\n" : "  ");
  std::printf("\n");
  return 0;
}

}  // namespace workshop
