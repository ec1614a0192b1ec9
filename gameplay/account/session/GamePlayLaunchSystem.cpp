#include "gameplay/account/session/GamePlayLaunchSystem.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/preferences/PreferencesManager.hpp"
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

  const framework::PreferencesManager& saved = framework::PreferencesManager::Instance();
  const std::string account = saved.LoginAccount().value_or("");
  const std::string digest = saved.LoginPassword().value_or("");
  const auto type = static_cast<records::LoginType>(saved.LoginType());
  if (!account.empty() && !digest.empty() && type != records::NeverLogin)
    LoginManager::Instance().SendLogin(account, digest, type, false);
}

}  // namespace gameplay
