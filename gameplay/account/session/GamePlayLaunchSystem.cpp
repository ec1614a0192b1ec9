#include "gameplay/account/session/GamePlayLaunchSystem.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"

namespace gameplay {

void GamePlayLaunchSystem::ShowSplash() {
  using framework::PanelMessageID;
  framework::Send(PanelMessageID::SplashBackgroundPanel_Close);
  framework::Send(PanelMessageID::BackgroundPanel_Open);
  if (framework::AppReleaseMode::isDebugMode) framework::Send(PanelMessageID::GMInfoPanel_Open);
  framework::UICanvasManager::Instance().ShowOrderedPanel(
      PanelMessageID::SplashPanel_Open, PanelMessageID::SplashPanel_Hide, PanelMessageID::SplashPanel_Close);
  LoginManager::Instance().LoginSavedAccount();
}

}  // namespace gameplay
