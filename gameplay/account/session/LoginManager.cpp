#include "gameplay/account/session/LoginManager.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/net/LocalServer.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/account/session/LoginProxy.hpp"
#include "gameplay/account/session/RegisterProxy.hpp"
#include "gameplay/account/social_login/FacebookLoginManager.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/base/player/PropertyManager.hpp"
#include "gameplay/base/popup_queue/PopupPanelManager.hpp"
#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "protocol/AccountNames.hpp"

namespace gameplay {

namespace {

namespace LogUtils = framework::LogUtils;
using framework::GamePlayMessageID;
using framework::PanelMessageID;
using framework::PopupMessageManager;
using framework::PreferencesManager;

/// Busy indicator, tips and dialogs would block the pedals.
bool IsPlayerDriving() {
  const RaceSceneState state = RaceSceneModel::Instance().CurrentState;
  return state == RaceSceneState::Loading || state == RaceSceneState::Ready || state == RaceSceneState::Racing;
}

/// Also takes down the busy indicator of whatever was still awaited.
void Disconnect() {
  GameSocket::Instance().CloseSocket();
  framework::NetworkLoadingManager::Instance().CloseLoadingImmediately(protocol::EStartCommandID);
}

void Quit() {
  platform::PlatformBridgeManager::Instance().QuitApplication();
}

}  // namespace

// ---- servers ----

void LoginManager::SetServers(ServerIPInfo production, ServerIPInfo test) {
  productionServer_ = std::move(production);
  testServer_ = std::move(test);
}

void LoginManager::Init() {
  ServerIPList = {productionServer_};
  if (framework::AppReleaseMode::isDebugMode) ServerIPList = {{"Development"}, testServer_, productionServer_};

  PreferencesManager& preferences = PreferencesManager::Instance();
  const int count = static_cast<int>(ServerIPList.size());
  if (!productionServer_.IP.empty())
    preferences.SetServerListIndex(count - 1);
  else if (preferences.ServerListIndex() < 0 || preferences.ServerListIndex() >= count)
    preferences.SetServerListIndex(0);

  GameSocket::Instance().onLinkLost = [this] { ShowReloginPanel(); };
  GameSocket::Instance().isQuiet = IsPlayerDriving;
  framework::Listen<&LoginManager::OnSceneExit>(framework::CoreMessageID::SceneExit, this);
}

void LoginManager::SelectServer(int index) {
  if (index < 0 || index >= static_cast<int>(ServerIPList.size())) return LogUtils::Info("下标越界 index:", index);
  PreferencesManager::Instance().SetServerListIndex(index);
  Disconnect();
  if (state_ != State::LoggedOut) OnLoginAbandoned();
}

void LoginManager::ConnectToServer(framework::BoolCallback done) {
  if (GameSocket::Instance().Connected()) return done(true);
  const auto index = static_cast<size_t>(PreferencesManager::Instance().ServerListIndex());
  const ServerIPInfo& server = ServerIPList[index < ServerIPList.size() ? index : 0];
  CurrentServerIP = server.IP;
  CurrentServerPort = server.Port;
  if (server.IP.empty()) {
    const auto* own = framework::GameWorld().FindService<framework::LocalServer>();
    CurrentServerIP = framework::LocalServer::kAddress;
    CurrentServerPort = own ? own->Port() : 0;
  }
  GameSocket::Instance().Connect(CurrentServerIP, CurrentServerPort, std::move(done));
}

// ---- registration ----

void LoginManager::ConnectForRegistration(framework::Callback connected) {
  if (state_ != State::LoggedOut) return;
  ConnectToServer([connected = std::move(connected)](bool isConnected) {
    if (isConnected) connected();
  });
}

void LoginManager::SendAccountRegister(const std::string& account, const std::string& password) {
  ConnectForRegistration([this, account, digest = framework::HashUtils::MD5(password)] {
    SetCredentials(account, digest, CurrentLoginType);
    RegisterProxy::Instance().SendAccountRegister(account, digest);
  });
}

void LoginManager::SendConfirmRegister(const std::string& account, const std::string& password,
                                       const std::string& checkCode) {
  ConnectForRegistration([this, account, checkCode, digest = framework::HashUtils::MD5(password)] {
    SetCredentials(account, digest, records::Account);
    RegisterProxy::Instance().SendConfirmRegister(account, digest, checkCode);
  });
}

void LoginManager::ResendCheckCode(const std::string& account) {
  // The server closes an idle link while the player is looking for the mail.
  ConnectForRegistration([this, account] {
    SetCredentials(account, CurrentPasswordMD5, records::Account);
    RegisterProxy::Instance().SendResendCheckCodeRequest(account);
  });
}

// ---- login ----

void LoginManager::SetCredentials(const std::string& account, const std::string& digest, records::LoginType type) {
  CurrentAccount = account;
  CurrentPasswordMD5 = digest;
  CurrentLoginType = type;
}

void LoginManager::SendLogin(const std::string& account, const std::string& password, records::LoginType type,
                             bool needMD5) {
  if (state_ != State::LoggedOut) return;
  LogUtils::Info("loginType: ", type);  // not the account: a guest's name contains the password
  state_ = State::Connecting;
  const std::string digest = needMD5 ? framework::HashUtils::MD5(password) : password;
  ConnectToServer([this, account, digest, type](bool isConnected) {
    LogUtils::Info("isConnected:", isConnected);
    if (!isConnected) return OnLoginAbandoned();
    SetCredentials(account, digest, type);
    LoginCurrentAccount();
  });
}

bool LoginManager::HasSavedLogin() {
  const PreferencesManager& saved = PreferencesManager::Instance();
  return !saved.LoginAccount().value_or("").empty() && !saved.LoginPassword().value_or("").empty() &&
         saved.LoginType() != records::NeverLogin;
}

void LoginManager::LoginSavedAccount() {
  const PreferencesManager& saved = PreferencesManager::Instance();
  if (HasSavedLogin())
    SendLogin(*saved.LoginAccount(), *saved.LoginPassword(), static_cast<records::LoginType>(saved.LoginType()), false);
}

void LoginManager::LoginAsGuest() {
  const std::optional<std::string> clientID = platform::PlatformBridgeManager::Instance().GetClientID();
  if (!clientID) return OnLoginFailed("The guest account of this device can't be read from the game's data folder.");
  SendLogin(*clientID + std::string(protocol::kGuestSuffix), *clientID, records::Guest, true);
}

void LoginManager::LoginCurrentFacebookUser() {
  const std::string& userID = FacebookLoginManager::Instance().UserID;
  SendLogin(userID + std::string(protocol::kSocialSuffix), userID, records::Facebook, true);
}

void LoginManager::LoginCurrentAccount() {
  if (CurrentAccount.empty() || CurrentPasswordMD5.empty()) {
    LogUtils::Warning(CurrentAccount.empty() ? "CurrentAccount == null" : "CurrentPasswordMD5 == null");
    return OnLoginAbandoned();
  }
  state_ = State::LoggingIn;
  LoginProxy::Instance().SendAccountLogin(CurrentAccount, CurrentPasswordMD5, CurrentLoginType);
}

void LoginManager::OnLoginSuccess(uint64_t userID) {
  if (state_ != State::LoggingIn) return;  // it has ended while the player was being asked
  framework::Send(GamePlayMessageID::LoginSuccess);
  LoginProxy::Instance().SendEnterGame(userID);
}

void LoginManager::OnEnterGameSuccess(const protocol::EnterGame_Server2Client& answer) {
  if (!PlayerDataModel::HasKnownCar(answer.playerdata()))
    return OnEnterGameFailed("On this server you have no car that this version of the game knows.");
  state_ = State::InGame;
  isReconnecting_ = false;
  GameSocket::Instance().OnEnterGame();
  PreferencesManager::Instance().SetUserID(answer.userid());
  PlayerDataModel::Instance().SetPlayerData(answer.playerdata());
  framework::CloudSaveManager::Instance().SendUnconfirmed();
  if (!hasLogedIn_) SettingModel::Instance().LoadSetting();  // later the ones in memory are newer
  SaveLogin();
  framework::TimeUtils::SyncServerTime(answer.servertimestamp());
  FacebookLoginManager::Instance().SaveToken();
  PropertyManager::Instance().ShowRecordedAmounts();
  framework::Send(PlayerMessageID::PlayerDataReplaced);
  framework::Send(GamePlayMessageID::EnterGameSuccess);

  if (!std::exchange(hasLogedIn_, true)) return EnterWorld();
  LogUtils::Info("重连成功，开始游戏内重登弹窗");
  if (!framework::AppSceneManager::Instance().IsInRace())
    PopupPanelManager::Instance().StartPopupPanels(records::PopupPanelStage::InGameRelogin);
}

void LoginManager::EnterWorld() {
  for (const std::string_view close : {PanelMessageID::BackgroundPanel_Close, PanelMessageID::SplashPanel_Close,
                                       PanelMessageID::LoginPanel_Close, PanelMessageID::RegisterPanel_Close})
    framework::Send(close);
  framework::UICanvasManager::Instance().ClearOrderedPanelStack();  // or a later "back" would reopen the splash
  GamePlaySceneSystem::Instance().EnterGamePlayScene(
      true, [] { PopupPanelManager::Instance().StartPopupPanels(records::PopupPanelStage::LoginPopup); });
}

void LoginManager::SaveLogin() {
  PreferencesManager& preferences = PreferencesManager::Instance();
  preferences.SetLoginNickName(CurrentPlayer().basicdata().nickname());
  preferences.SetLoginAccount(CurrentAccount);
  preferences.SetLoginPassword(CurrentPasswordMD5);
  preferences.SetLoginType(CurrentLoginType);
  preferences.SaveData();
}

void LoginManager::ClearLoginHistory() {
  PreferencesManager& preferences = PreferencesManager::Instance();
  preferences.SetLoginAccount({});
  preferences.SetLoginPassword({});
  preferences.SetLoginType(records::NeverLogin);
  preferences.SaveData();
}

// ---- logins that end outside the game ----

void LoginManager::EndLogin() {
  state_ = State::LoggedOut;
  isReconnecting_ = false;
  Disconnect();
  GameSocket::Instance().FailHeldRequests();
}

void LoginManager::OnLoginAbandoned() {
  EndLogin();
  framework::Send(GamePlayMessageID::LoginFailed);
}

void LoginManager::OnLoginFailed(const std::string& error) {
  if (!IsPlayerDriving()) PopupMessageManager::Instance().ShowWarning("Login Error", error);
  OnLoginAbandoned();
}

void LoginManager::OnEnterGameFailed(const std::string& error) {
  if (!IsPlayerDriving()) PopupMessageManager::Instance().ShowWarning("Login Error", error);
  EndLogin();
  framework::Send(GamePlayMessageID::EnterGameFailed);
}

void LoginManager::ShowUpgradePopup() {
  OnLoginAbandoned();
  framework::Send(PanelMessageID::AppUpdateDialogPanel_Open);
}

// ---- a lost link ----

/// The socket calls this when it finds the link lost, and for each request that finds no link.
void LoginManager::ShowReloginPanel() {
  if (state_ == State::KickedOut) {
    LogUtils::Info("子线程调用主线程显示重连，被服务器踢出的，不自动重连");
    GameSocket::Instance().FailHeldRequests();
    return ShowKickOutPopup();
  }
  const bool isUnderWay =
      state_ == State::Connecting || (state_ == State::LoggingIn && GameSocket::Instance().Connected());
  if (isUnderWay || isPopupOpen_) return LogUtils::Info("子线程调用主线程显示重连，已经在展示了，不自动重连");
  if (state_ == State::LoggedOut && !hasLogedIn_) return GameSocket::Instance().FailHeldRequests();
  if (isReconnecting_) return OnReconnectFailed();
  ConnectToServerAndLoginCurrentAccount();
}

void LoginManager::ConnectToServerAndLoginCurrentAccount() {
  Disconnect();
  state_ = State::Connecting;
  isReconnecting_ = true;
  ConnectToServer([this](bool isConnected) {
    if (!isConnected) return OnReconnectFailed();
    LogUtils::Info("自动重连成功, 重新登录当前账号");
    LoginCurrentAccount();
  });
}

/// Held requests stay until the player has decided. A driver isn't asked: the next request tries again.
void LoginManager::OnReconnectFailed() {
  state_ = State::LoggedOut;
  isReconnecting_ = false;
  if (IsPlayerDriving()) return;
  isPopupOpen_ = true;
  PopupMessageManager::Instance().ShowDialog(
      "CONNECT ERROR", "Please Check Your Network And Try Again", [this](bool confirmed) { OnReloginClick(confirmed); },
      "RECONNECT", "CANCEL");
}

void LoginManager::OnReloginClick(bool confirmed) {
  isPopupOpen_ = false;
  if (confirmed)
    ConnectToServerAndLoginCurrentAccount();
  else
    OnLoginAbandoned();
}

/// A scene change closes dialogs without an answer.
void LoginManager::OnSceneExit() {
  if (std::exchange(isPopupOpen_, false)) GameSocket::Instance().FailHeldRequests();
}

// ---- kick-out ----

void LoginManager::OnKickOut(records::KickoutReason reason) {
  if (hasLogedIn_) {
    EndLogin();
    state_ = State::KickedOut;
  } else {
    OnLoginAbandoned();  // the login screens are still up, and the player may try again
  }
  kickOutReason_ = reason;
  if (reason == records::MultiLogin) ClearLoginHistory();
  ShowKickOutPopup();
}

void LoginManager::ShowKickOutPopup() {
  if (isPopupOpen_) return;
  RaceSceneSystem::Instance().PauseRacing();  // the popup covers the pedals
  PopupMessageManager& popups = PopupMessageManager::Instance();
  if (kickOutReason_ == records::MultiLogin) {
    isPopupOpen_ = true;
    const auto onAnswer = [this](bool relogin) { return relogin ? OnReloginClick(true) : Quit(); };
    popups.ShowDialog("Account Error", "Your account has been logged-in at other device", onAnswer, "RELOGIN", "QUIT");
  } else if (kickOutReason_ == records::ServerMaintenance) {
    isPopupOpen_ = true;
    popups.ShowWarning("Server Maintenance",
                       "The server is currently undergoing maintenance. Login will be unavailable during this time. "
                       "Please take a break and return once maintenance is complete. Thank you for your understanding.",
                       Quit, "QUIT");
  }
}

}  // namespace gameplay
