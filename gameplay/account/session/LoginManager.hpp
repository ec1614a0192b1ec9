#pragma once
#include <optional>
#include <string>
#include <vector>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"
#include "protocol/PBProtocol.pb.h"

namespace gameplay {

struct ServerIPInfo {
  static constexpr int kDefaultPort = 8888;
  std::string DisplayName;
  std::string IP = {};  ///< host name or address; empty: the game's own server
  int Port = kDefaultPort;
};

/// The player's session with the game server, as one state machine: connecting, registering, logging in, entering the
/// game, being kicked out, and logging in again by itself when the link is lost.
///
/// Every login that ends outside the game sends "LoginFailed" or "EnterGameFailed".
class LoginManager : public framework::ManagerSingleton<LoginManager> {
 public:
  enum class State { LoggedOut, Connecting, LoggingIn, InGame, KickedOut };

  /// Before Init. Entries without a host are the game's own server.
  void SetServers(ServerIPInfo production, ServerIPInfo test);
  void Init() override;
  void SelectServer(int index);

  void SendAccountRegister(const std::string& account, const std::string& password);
  void SendConfirmRegister(const std::string& account, const std::string& password, const std::string& checkCode);
  void ResendCheckCode(const std::string& account);

  /// Ignored while another login is under way. Without `needMD5` the password is a saved digest.
  void SendLogin(const std::string& account, const std::string& password, records::LoginType type, bool needMD5);
  void LoginSavedAccount();  ///< does nothing without one
  static bool HasSavedLogin();
  void LoginAsGuest();
  void LoginCurrentFacebookUser();
  void ClearLoginHistory();

  // Called by the proxies.
  void LoginCurrentAccount();
  void OnLoginSuccess(uint64_t userID);
  void OnLoginFailed(const std::string& error);
  void OnEnterGameSuccess(const protocol::EnterGame_Server2Client& answer);
  void OnEnterGameFailed(const std::string& error);
  void OnLoginAbandoned();  ///< cancelled, or refused without a text
  void OnKickOut(records::KickoutReason reason);
  void ShowUpgradePopup();

  State GetState() const { return state_; }
  bool IsLogedIn() const { return state_ == State::InGame; }

  std::vector<ServerIPInfo> ServerIPList;
  std::string CurrentServerIP;
  int CurrentServerPort = 0;
  std::string CurrentAccount;
  std::string CurrentPasswordMD5;
  records::LoginType CurrentLoginType = records::NeverLogin;

 private:
  void ConnectToServer(framework::BoolCallback done);
  void ConnectForRegistration(framework::Callback connected);
  void SetCredentials(const std::string& account, const std::string& digest, records::LoginType type);
  void SaveLogin();
  void EnterWorld();
  void EndLogin();

  void ShowReloginPanel();
  void ConnectToServerAndLoginCurrentAccount();
  void OnReconnectFailed();
  void OnReloginClick(bool confirmed);
  void ShowKickOutPopup();
  void OnSceneExit();

  ServerIPInfo productionServer_{"Production"};
  ServerIPInfo testServer_{"Test"};
  State state_ = State::LoggedOut;
  records::KickoutReason kickOutReason_ = records::LoseConnection;
  bool hasLogedIn_ = false;      ///< once, in this process
  bool isReconnecting_ = false;  ///< the login under way is the automatic one after a lost link
  bool isPopupOpen_ = false;     ///< the player is being asked about a failed reconnect or a kick-out
};

}  // namespace gameplay
