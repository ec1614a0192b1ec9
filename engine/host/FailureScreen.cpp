#include "engine/host/FailureScreen.hpp"

#include <algorithm>

#include "engine/ui/Ui.hpp"
#include "engine/ui/elements/Text.hpp"

namespace engine {
namespace {

constexpr const char* kFailureTemplate = R"(
Element: {ink: F5F3EE}
Canvas: {match: 0.5}
Image: {fill: 14171B}
/Message_Text:
  {left: 100, right: 100, top: 100, bottom: 100, wrap: true, marks: false,
   style: {fonts: [UI/Fonts/Text], size: 34, lineHeight: 1.4}}
)";

}  // namespace

FailureScreen::FailureScreen(const ComponentTypes& types, Display& display, Screen& screen, Templates& templates,
                             const std::string& reason, const std::vector<std::string>& contentErrors)
    : world_(types), message_(reason + "\n") {
  constexpr size_t kMaxErrors = 8;  // the later ones usually follow from the first
  for (size_t i = 0; i < std::min(contentErrors.size(), kMaxErrors); ++i) message_ += "\n" + contentErrors[i];
  Report report;
  const Asset<Template> shown = templates.Parse(kFailureTemplate, report);
  if (!shown) return;
  display.drawingEnabled = true;
  world_.Provide(screen);
  world_.AddSystem<Ui>(world_, &display);
  world_.Copy(shown->Root()).Find<Text>(Search::Children)->text = message_;
}

bool FailureScreen::Draw() {
  world_.Frame(0);
  return !world_.Roots().empty();
}

}  // namespace engine
