/*
 * Turns the manager's entries into controls by copying four hidden templates into the left or
 * right grid. A button gets its entry's click handler, and a new input field is handed to its
 * entry, which is how other buttons come to read its text.
 */
#include "gameplay/developer/game_master/GameMasterPanel.hpp"

#include <algorithm>

namespace gameplay {

GameMasterPanel::GameMasterPanel(framework::UIModuleBase& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::GMLayer,
                         .animationType = framework::PanelAnimationType::FadeOut,
                         .needImageMask = true}) {}

void GameMasterPanel::Awake() {
  OnClick(closeButton, [] { GameMasterManager::Instance().CloseGM(); });
  const std::array templates{titleTemplate.Get(), gapTemplate.Get(), buttonTemplate.Get(), inputTemplate.Get()};
  for (engine::Object* original : templates) original->SetActive(false);
  for (const GameMasterInfo& entry : GameMasterManager::Instance().GameMasterInfoList) AddEntry(entry);
}

void GameMasterPanel::AddEntry(const GameMasterInfo& entry) {
  engine::Object& grid = entry.isRightSide ? *rightContent : *leftContent;
  const auto addCell = [&grid](const engine::Object& original, const std::string& text) -> engine::Object& {
    // The templates were hidden in Awake, so a copy must be switched on.
    engine::Object& cell = framework::GameWorld().Copy(original, &grid);
    cell.SetActive(true);
    if (text.empty()) return cell;
    cell.name = text;
    std::ranges::replace_if(
        cell.name, [](char c) { return c == ' ' || c == '/'; }, '_');
    cell.Find<engine::Text>(engine::Search::Children, true)->text = text;  // of an input field, the placeholder
    return cell;
  };
  switch (entry.uiType) {
    case GMUIType::Gap: addCell(*gapTemplate, ""); break;
    // The left grid starts with 4 templates, and the first title with its gap makes 6. Nine print
    // buttons then make 15, which is odd, so one more gap completes the row before the next title.
    case GMUIType::Title: {
      // A title has a row of its own. The left grid's hidden templates fill whole rows too.
      if (grid.Children().size() % 2 == 1) addCell(*gapTemplate, "");
      addCell(*titleTemplate, entry.text);
      addCell(*gapTemplate, "");
      break;
    }
    case GMUIType::Button:
      OnClick(*addCell(*buttonTemplate, entry.text).Get<engine::Button>(), entry.clickCallback);
      break;
    case GMUIType::InputField:
      entry.inputCallback(*addCell(*inputTemplate, entry.text).Get<engine::InputField>());
      break;
  }
}

}  // namespace gameplay
