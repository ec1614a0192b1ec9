/*
 * Sends the login and enter-game requests and turns their answers into calls of LoginManager,
 * which decides what follows. The handlers are free functions without state: they first store the
 * server info in LoginModel, then map the result code to one call of the session. An account in
 * use on another device takes a detour through a dialog before that call. Both requests carry
 * platform data that depends on CurrentLoginType and, for a Facebook login, on the token in
 * FacebookLoginManager, so these have to be set before anything is sent.
 */
#include "gameplay/account/session/LoginProxy.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/account/session/LoginModel.hpp"
#include "gameplay/account/social_login/FacebookLoginManager.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "platform/PlatformBridgeManager.hpp"

namespace gameplay {

namespace {

void AskToKeepLogin(uint64_t userID) {
  RaceSceneSystem::Instance().PauseRacing();  // the question covers the pedals
  // The user ID is captured by value because the player answers long after the server's message is
  // gone.
  const auto onAnswer = [userID](bool keep) {
    // Keeping the login needs no second request: the answer already named the user, so this joins
    // the path of a plain success.
    if (keep) return LoginManager::Instance().OnLoginSuccess(userID);
    framework::PopupMessageManager::Instance().ShowTip("Login Canceled");
    LoginManager::Instance().OnLoginAbandoned();
  };
  framework::PopupMessageManager::Instance().ShowDialog(
      "Warning", "You Account Just Login in at other device, If it's not you, try contact us for futher help.",
      onAnswer, "Keep Login", "Cancel");
}

// Both handlers leave a lost link to the session, which has already heard of it from the socket.

void OnLoginResponse(const protocol::Login_Server2Client& answer) {
  if (ServerProxyBase::WasLost(answer)) return;
  // Stored before the switch, so the session already finds the new info when it is called, and
  // stored for refusals too. An answer without the field leaves the previous info in place instead
  // of overwriting it with defaults.
  if (answer.has_serverinfo()) LoginModel::Instance().SetServerInfo(answer.serverinfo());
  LoginManager& session = LoginManager::Instance();
  switch (answer.commandresult()) {
    case records::Success: return session.OnLoginSuccess(answer.userid());
    case records::Error: return session.OnLoginFailed(answer.errormessage());
    case records::AccountLoginInAtOtherDevice: return AskToKeepLogin(answer.userid());
    case records::NeedUpdatePackage: return session.ShowUpgradePopup();
    default: return session.OnLoginAbandoned();
  }
}

// Success passes on the whole answer, not just a user ID. The codes for another device and for a
// needed update have no case here, so they end as an abandoned login.
void OnEnterGameResponse(const protocol::EnterGame_Server2Client& answer) {
  if (ServerProxyBase::WasLost(answer)) return;
  if (answer.has_serverinfo()) LoginModel::Instance().SetServerInfo(answer.serverinfo());
  LoginManager& session = LoginManager::Instance();
  switch (answer.commandresult()) {
    case records::Success: return session.OnEnterGameSuccess(answer);
    case records::Error: return session.OnEnterGameFailed(answer.errormessage());
    default: return session.OnLoginAbandoned();
  }
}

}  // namespace

void LoginProxy::AddListener() {
  ListenToPush<protocol::KickOut_Server2Client>(
      [](const auto& push) { LoginManager::Instance().OnKickOut(push.kickoutreason()); });
}

void LoginProxy::SendAccountLogin(const std::string& account, const std::string& passwordMD5,
                                  records::LoginType loginType) {
  framework::Send(framework::GamePlayMessageID::Logining);
  protocol::Login_Client2Server request;
  request.set_logintype(loginType);
  request.set_account(account);
  request.set_passwordmd5(passwordMD5);
  *request.mutable_platformdata() = GetPlatformData();
  Request<protocol::Login_Server2Client>(request, OnLoginResponse);
}

void LoginProxy::SendEnterGame(uint64_t userID) {
  protocol::EnterGame_Client2Server request;
  request.set_logintype(records::Account);  // for every kind of login
  request.set_userid(userID);
  *request.mutable_platformdata() = GetPlatformData();
  Request<protocol::EnterGame_Server2Client>(request, OnEnterGameResponse);
}

records::PlatformData LoginProxy::GetDeviceData() {
  platform::PlatformBridgeManager& device = platform::PlatformBridgeManager::Instance();
  records::PlatformData data;
  // A device without a client ID still logs in, with an empty one.
  data.set_deviceid(device.GetClientID().value_or(""));
  data.set_country(device.GetCountryName());
  data.set_manufactory(device.GetDeviceManufacturer());
  data.set_devicemodel(device.GetDeviceModel());
  return data;
}

records::PlatformData LoginProxy::GetPlatformData() {
  platform::PlatformBridgeManager& device = platform::PlatformBridgeManager::Instance();
  records::PlatformData data = GetDeviceData();
  data.set_platformname(device.GetPlatformName());
  data.set_packagename(device.GetPackageName());
  data.set_bundleversion(device.GetAppVersion());
  data.set_buildcode(std::to_string(device.GetBuildCode()));
  data.set_configversion(static_cast<int>(framework::AppReleaseMode::svnRevision));
  // Account and guest logins stop here, so a token or profile left over from an earlier social
  // attempt is not sent with them.
  if (LoginManager::Instance().CurrentLoginType != records::Facebook) return data;

  const FacebookLoginManager& social = FacebookLoginManager::Instance();
  data.set_facebookaccesstoken(social.AccessToken);
  // The profile is optional: after a start with a cached token only the token has been loaded, and
  // the server then gets no nickname, user ID or mail address.
  if (social.MeInfo) {
    data.set_facebooknickname(social.MeInfo->NickName);
    data.set_facebookuserid(social.MeInfo->Facebook_UserID);
    data.set_email(social.MeInfo->Facebook_Email);
  }
  return data;
}

}  // namespace gameplay
