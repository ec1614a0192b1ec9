#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "engine/objects/Templates.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Display.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/Screen.hpp"
#include "engine/ui/Ui.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

namespace {

namespace fs = std::filesystem;
using engine::Screen;

struct Shape {
  const char* name;
  Screen screen;
};
const Shape kShapes[] = {
    {"1920x1080", Screen::Whole(1920, 1080)},
    {"2400x1080", {{2400, 1080}, {90, 0, 2220, 1080}}},
    {"2048x1536", Screen::Whole(2048, 1536)},
};

/// Paths of the templates with one of these names, or all samples.
std::vector<std::string> FindTemplates(const fs::path& packaged, const std::vector<std::string>& names) {
  std::vector<std::string> found;
  for (const char* folder : {"UI/Samples", "Prefabs"}) {
    if (!fs::exists(packaged / folder)) continue;
    for (const auto& entry : fs::recursive_directory_iterator(packaged / folder)) {
      if (entry.path().extension() != ".yaml") continue;
      const std::string name = entry.path().stem().string();
      const bool wanted = names.empty() ? std::string_view(folder) == "UI/Samples"
                                        : std::find(names.begin(), names.end(), name) != names.end();
      const bool isPiece = entry.path().parent_path().filename() == "Pieces";
      if (wanted && !isPiece) found.push_back(entry.path().lexically_relative(packaged).replace_extension().string());
    }
  }
  std::sort(found.begin(), found.end());
  return found;
}

void DrawScreen(engine::Template& screen, const Shape& shape, engine::Resources& resources,
                const engine::ComponentTypes& types, const fs::path& file) {
  const auto display =
      engine::Display::Headless(static_cast<int>(shape.screen.size.x), static_cast<int>(shape.screen.size.y));
  engine::World world(types);
  Screen size = shape.screen;
  world.Provide(size);
  world.Provide(resources);
  world.AddSystem<engine::Ui>(world, display.get());
  engine::Object& top = world.Create("Canvas");
  top.Add<engine::Element>().ink = *engine::Color::FromHex("F5F3EE");
  const engine::CanvasScale scale = engine::CanvasScale::For(size.size);
  engine::Canvas& canvas = top.Add<engine::Canvas>();
  canvas.referenceSize = scale.referenceSize;
  canvas.match = scale.match;
  world.Copy(screen.Root(), &top);
  world.Frame(0.02f);
  engine::WriteFile(file, display->Capture()->ToPng());
  std::printf("%s\n", file.c_str());
}

}  // namespace

int DrawScreens(Words words) {
  std::vector<std::string> names;
  fs::path out = "screens";
  for (size_t i = 0; i < words.size(); ++i) {
    if (words[i] == "--out" && i + 1 < words.size())
      out = words[++i];
    else
      names.push_back(words[i]);
  }
  engine::Resources resources(engine::PackagedFolder());
  engine::ComponentTypes types;
  engine::Ui::Teach(types);
  engine::Ui::Teach(resources);
  engine::Templates templates(types, resources);
  const std::vector<std::string> paths = FindTemplates(resources.Folder(), names);
  if (paths.empty()) return std::fputs("There is no such template.\n", stderr), 1;
  fs::create_directories(out);
  int faults = 0;
  for (const std::string& path : paths) {
    const auto screen = resources.Load<engine::Template>(path);
    if (!screen) ++faults;
    for (const Shape& shape : kShapes)
      if (screen)
        DrawScreen(*screen, shape, resources, types,
                   out / (fs::path(path).filename().string() + "-" + shape.name + ".png"));
  }
  return faults ? 1 : 0;
}

}  // namespace workshop
