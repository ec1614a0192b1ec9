#pragma once
#include "engine/storage/Files.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/net/LocalServer.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/base/connection/GameSocket.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/testing/Relay.hpp"
#include "tests/GameRun.hpp"

namespace gameplay {

/// The whole game with its own server, and a relay between them that a test can make misbehave.
class OnlineGame : public tests::GameRun {
 protected:
  /// Up to the login choice, with the first start's notes already seen. `serverSettings` is YAML: "startCash: 50000".
  void Launch(const std::string& serverSettings = "") {
    engine::WriteFile(folder / "server" / "settings.yaml", "gameMaster: true\n" + serverSettings);
    Make();
    framework::PreferencesManager& preferences = framework::PreferencesManager::Instance();
    preferences.LoadLocalPlayerData();
    preferences.SetHasAgreePrivacyPolicy(true);
    preferences.SetHasShowBetaTestingTips(true);
    preferences.SaveData();
    Start();
    relay.emplace([port = host->GetWorld().Get<framework::LocalServer>().Port()] { return port; });
    for (ServerIPInfo& server : LoginManager::Instance().ServerIPList)
      server = {"Relay", std::string(framework::LocalServer::kAddress), relay->Port()};
  }
  /// Up to the main menu, as a new guest, with the popups of the login closed.
  void EnterAsGuest(const std::string& serverSettings = "") {
    Launch(serverSettings);
    LoginManager::Instance().LoginAsGuest();
    Until(std::string(framework::PanelMessageID::MainMenuPanel_Open));
    Settle();
    ASSERT_TRUE(Play("include gameplay/testing/DismissPopups.steps"));
    Settle();
  }
  /// Until no request and no scene is awaited any more.
  void Settle() {
    Frames(1);
    UntilTrue([] {
      return !GameSocket::Instance().IsAwaiting() && !framework::AppSceneManager::Instance().IsSceneLoading();
    });
    Frames(1);
  }
  int Sent(std::string_view id) const { return static_cast<int>(std::ranges::count(sent, id)); }

  std::optional<Relay> relay;
};

}  // namespace gameplay
