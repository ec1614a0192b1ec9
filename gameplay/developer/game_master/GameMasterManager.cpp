/*
 * Opens and closes the game-master panel by messages and keeps track of whether it is open.
 */
#include "gameplay/developer/game_master/GameMasterManager.hpp"

#include "engine/input/Input.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/developer/game_master/GameMasterEntries.hpp"

namespace gameplay {

void GameMasterManager::Frame() {
  constexpr size_t kOpeningFingerCount = 5;
  if (!framework::AppReleaseMode::isDebugMode) return;
  const engine::Input& input = GetWorld().Get<engine::Input>();
  // A G typed into a text field must not close the tool.
  const bool isToggled = input.WentDown(engine::Key::G) && !input.textField;
  if (isToggled && isGMOpen_)
    CloseGM();
  else if (isToggled || input.Touches().size() >= kOpeningFingerCount)
    OpenGameMasterPanel();
}

void GameMasterManager::OpenGameMasterPanel() {
  // Five resting fingers call this every frame, and it must open only once.
  if (isGMOpen_) return;
  // Comes before the message, because the panel reads this list when it awakes.
  GameMasterInfoList = BuildGameMasterEntries();
  isGMOpen_ = true;
  framework::Send(framework::PanelMessageID::GameMasterPanel_Open);
}

void GameMasterManager::CloseGM() {
  isGMOpen_ = false;
  framework::Send(framework::PanelMessageID::GameMasterPanel_Hide);
}

}  // namespace gameplay
