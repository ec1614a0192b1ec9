/*
 * Draws UI templates to PNG files, each in several screen shapes. DrawScreens collects the paths
 * with FindTemplates, rejects unknown names before anything is drawn, and then builds one display
 * and one UI stage per shape. DrawScreen puts the templates on that stage one after the other, so
 * each has to be removed again before the next is shown.
 */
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

// A screen to draw on; the name becomes part of the output file's name.
struct Shape {
  const char* name;
  Screen screen;
};
const Shape kShapes[] = {
    {"1920x1080", Screen::Whole(1920, 1080)},
    {"2400x1080", {{2400, 1080}, {90, 0, 2220, 1080}}},
    {"2048x1536", Screen::Whole(2048, 1536)},
};

/// Paths of the templates with one of these names; without names, of all samples and screens.
std::vector<std::string> FindTemplates(const fs::path& packaged, const std::vector<std::string>& names) {
  std::vector<std::string> found;
  for (const char* folder : {"UI/Samples", "Prefabs/UIModule"})
    for (const auto& entry : fs::recursive_directory_iterator(packaged / folder)) {
      const fs::path path = entry.path().lexically_relative(packaged);
      const std::string name = path.stem().string();
      // This matters only without names: then a template counts if it lies directly in UI/Samples
      // or its name ends in "Panel". With names, a template of that exact name is found anywhere
      // below the two folders, whether it is a panel or not.
      const bool isScreen = path.parent_path() == "UI/Samples" || name.ends_with("Panel");
      if (path.extension() == ".yaml" && (names.empty() ? isScreen : std::ranges::count(names, name) > 0))
        found.push_back(fs::path(path).replace_extension().string());
    }
  // Directory iteration has no defined order; sorting makes the drawing order repeatable.
  std::sort(found.begin(), found.end());
  return found;
}

// Looks for `name` as a case-sensitive part of the known names: "Shop" would suggest "ShopPanel",
// "shop" wouldn't. Returns an empty string when nothing fits, so that the caller can append the
// result in any case.
std::string SimilarPanels(const std::string& name) {
  std::string similar;
  for (const std::string& path : FindTemplates(engine::PackagedFolder(), {})) {
    const std::string panel = fs::path(path).filename().string();
    if (panel.find(name) != std::string::npos) similar += " " + panel;
  }
  return similar.empty() ? "" : " Similar names:" + similar;
}

bool DrawScreen(engine::UiStage& stage, const engine::Display& display, const std::string& path, const fs::path& file) {
  const auto screen = stage.resources.Load<engine::Template>(path);
  if (!screen) return false;
  engine::Object& shown = stage.world.Copy(screen->Root(), &stage.Top());
  stage.Frame();
  // The frame has been drawn by now, so the copy can go before the capture. Destroying it ahead of
  // the write also means that a failed write leaves nothing on the stage for the next template.
  stage.world.Destroy(shown, true);
  if (!engine::WriteFile(file, display.Capture()->ToPng())) return false;
  std::printf("%s\n", file.c_str());
  return true;
}

}  // namespace

int DrawScreens(Words words) {
  std::vector<std::string> names;
  fs::path out = "screens";
  CommandLine line("./lab screens");
  line.AddArguments("NAME", "UI templates; default: all panels and samples", names);
  line.Add({"--out", "FOLDER", "output folder; default: screens", CommandLine::Text(out)});
  line.ParseOrExit(words);
  const std::vector<std::string> paths = FindTemplates(engine::PackagedFolder(), names);
  // The slash makes the whole name count: "Panel" doesn't pass just because a path ends in
  // "ShopPanel".
  for (const std::string& name : names)
    if (std::ranges::none_of(paths, [&](const std::string& path) { return path.ends_with("/" + name); }))
      throw std::runtime_error("There is no template '" + name + "'." + SimilarPanels(name));
  bool succeeded = true;
  for (const auto& [name, screen] : kShapes) {
    const auto display = engine::Display::Headless(static_cast<int>(screen.size.x), static_cast<int>(screen.size.y));
    engine::UiStage stage(screen, engine::PackagedFolder(), display.get(), app::Game::AddTypes);
    stage.Top().Get<engine::Element>()->ink = *engine::Color::FromHex("F5F3EE");
    // `&=` evaluates its right side even after a failure, so one template that fails doesn't keep
    // the others from being drawn. A template "ShopPanel" goes to screens/ShopPanel-1920x1080.png
    // by default.
    for (const std::string& path : paths)
      succeeded &= DrawScreen(stage, *display, path, out / (fs::path(path).filename().string() + "-" + name + ".png"));
  }
  return succeeded ? 0 : 1;
}

}  // namespace workshop
