/*
 * Declares the panel that displays the game-master entries, and the module type for it. The panel
 * builds its controls once, on awaking, and tells the manager whenever it goes away.
 */
#pragma once
#include "framework/screens/PanelModule.hpp"
#include "gameplay/developer/game_master/GameMasterManager.hpp"

namespace gameplay {

/// Shows the game-master entries in two grids. Each control is named after its text, with '_' for ' ' and '/', so that
/// scripts can address it.
class GameMasterPanel : public framework::PanelBase {
 public:
  explicit GameMasterPanel(framework::UIModuleBase& module);
  void Awake() override;
  // Hiding and closing both clear the manager's open flag. If it stayed set after the panel had
  // gone some other way than through CloseGM, the next attempt to open the tool would return
  // early.
  void OnPanelHide(const framework::MessageParams&) override { GameMasterManager::Instance().OnPanelGone(); }
  void OnPanelReadyToClose(const framework::MessageParams&) override { GameMasterManager::Instance().OnPanelGone(); }

 private:
  void AddEntry(const GameMasterInfo& entry);

  Bound<engine::Object> leftContent{this, "Window/LeftGMGridLayout/Scroll View/Viewport/LeftGMContent_Transform"};
  Bound<engine::Object> rightContent{this, "Window/RightGMGridLayout/Scroll View/Viewport/RightGMContent_Transform"};
  // The four templates lie inside the left grid, so they count among its children, but their
  // copies serve both grids.
  Bound<engine::Object> titleTemplate{
      this, "Window/LeftGMGridLayout/Scroll View/Viewport/LeftGMContent_Transform/TitleText_Transform"};
  Bound<engine::Object> gapTemplate{
      this, "Window/LeftGMGridLayout/Scroll View/Viewport/LeftGMContent_Transform/TitleGap_Transform"};
  Bound<engine::Object> buttonTemplate{
      this, "Window/LeftGMGridLayout/Scroll View/Viewport/LeftGMContent_Transform/ButtonPrefab_Transform"};
  Bound<engine::Object> inputTemplate{
      this, "Window/LeftGMGridLayout/Scroll View/Viewport/LeftGMContent_Transform/InputFieldPrefab_Transform"};
  Bound<engine::Button> closeButton{this, "Window/TitleGroup/Close_Button"};
};

class GameMasterModule : public framework::PanelModule<GameMasterPanel> {};

}  // namespace gameplay
