#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "app/Game.hpp"
#include "engine/render/Display.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/UiStage.hpp"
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

bool DrawScreen(const std::string& path, const Shape& shape, const fs::path& file) {
  const auto display =
      engine::Display::Headless(static_cast<int>(shape.screen.size.x), static_cast<int>(shape.screen.size.y));
  engine::UiStage stage(shape.screen, engine::PackagedFolder(), display.get(), app::Game::AddTypes);
  const auto screen = stage.resources.Load<engine::Template>(path);
  if (!screen) return false;
  stage.Top().Get<engine::Element>()->ink = *engine::Color::FromHex("F5F3EE");
  stage.world.Copy(screen->Root(), &stage.Top());
  stage.Frame();
  engine::WriteFile(file, display->Capture()->ToPng());
  std::printf("%s\n", file.c_str());
  return true;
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
  const std::vector<std::string> paths = FindTemplates(engine::PackagedFolder(), names);
  if (paths.empty()) return std::fputs("There is no such template.\n", stderr), 1;
  fs::create_directories(out);
  bool whole = true;
  for (const std::string& path : paths)
    for (const Shape& shape : kShapes)
      whole = DrawScreen(path, shape, out / (fs::path(path).filename().string() + "-" + shape.name + ".png")) && whole;
  return whole ? 0 : 1;
}

}  // namespace workshop
