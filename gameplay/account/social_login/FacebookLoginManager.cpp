/*
 * Carries a social login from the button to the game server's doorstep. An interactive login runs
 * strictly in sequence: sign-in program, own profile, friend list, then the success callback; a
 * failure at any step goes to OnLoginProcessTerminated, which clears the token and calls the
 * failure callback. The silent login skips all of that and uses the cached token. UserID,
 * AccessToken and ExpireTimestamp are the shared state that the steps fill and LoginProxy later
 * reads, and Configure has to come before the first request.
 */
#include "gameplay/account/social_login/FacebookLoginManager.hpp"

#include "engine/core/Text.hpp"
#include "engine/storage/KeyValueStore.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/net/HttpManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/account/social_login/FacebookHelper.hpp"

namespace gameplay {
namespace {

namespace AESUtils = framework::AESUtils;
namespace LogUtils = framework::LogUtils;
using framework::HttpManager;
using framework::TimeUtils::GetNowTimestamp;

// These names are what the cache is stored under; with other names, a token saved earlier would
// not be found and the player would have to sign in again.
constexpr const char* kUserIDKey = "FacebookUserID";
constexpr const char* kAccessTokenKey = "FacebookAccessToken";
constexpr const char* kExpireTimestampKey = "FacebookExpireTimestamp";

engine::KeyValueStore& TokenCache() {
  return framework::GameWorld().Get<engine::KeyValueStore>();
}

// The type of the last login as kept in the preferences, which survives a restart, unlike
// CurrentLoginType of the running session.
int LastLoginType() {
  return framework::PreferencesManager::Instance().LoginType();
}

}  // namespace

void FacebookLoginManager::Configure(std::string loginProgram, std::string graphUrl) {
  // Request paths are appended to the address, so "/v15.0" has to become "/v15.0/". An empty
  // address stays empty rather than turning into a lone slash.
  if (!graphUrl.empty() && !graphUrl.ends_with('/')) graphUrl += '/';
  loginProgram_ = std::move(loginProgram);
  HttpManager::Instance().GraphAPIUrl = std::move(graphUrl);
}

bool FacebookLoginManager::IsConfigured() const {
  // Both halves are needed: a program to sign in with and an address that HttpManager accepts for
  // sending tokens.
  return !loginProgram_.empty() && HttpManager::IsSafeForTokens(HttpManager::Instance().GraphAPIUrl);
}

void FacebookLoginManager::Init() {
  LogUtils::Info("Facebook SDK初始化成功，等待用户点击登录");
}

// ---- the token cache ----

void FacebookLoginManager::LoadToken() {
  UserID = AESUtils::Decrypt(TokenCache().Get(kUserIDKey).value_or(""));
  AccessToken = AESUtils::Decrypt(TokenCache().Get(kAccessTokenKey).value_or(""));
  // An unreadable expiry counts as 0, so as expired. A missing one leaves the field as it was.
  if (const auto expiry = TokenCache().Get(kExpireTimestampKey))
    ExpireTimestamp = engine::ParseNumber<int64_t>(*expiry).value_or(0);
  LogUtils::Info("UserID: ", UserID, ", ExpireTimestamp: ", ExpireTimestamp);
}

void FacebookLoginManager::SaveToken() {
  // Without this check, a guest or account login would overwrite the cached token with whatever
  // the fields hold.
  if (LoginManager::Instance().CurrentLoginType != records::Facebook)
    return LogUtils::Info("不保存Facebook登录Token, 当前登录类型：", LastLoginType());
  TokenCache().Set(kUserIDKey, AESUtils::Encrypt(UserID));
  TokenCache().Set(kAccessTokenKey, AESUtils::Encrypt(AccessToken));
  TokenCache().Set(kExpireTimestampKey, std::to_string(ExpireTimestamp));
  LogUtils::Info("保存Facebook登录Token，UserID:", UserID, ", ExpireTimestamp: ", ExpireTimestamp);
}

void FacebookLoginManager::CheckFacebookAutoLogin() {
  // Loads before any check, so the fields are filled from the cache even when no silent login
  // follows.
  LoadToken();
  if (LastLoginType() != records::Facebook)
    return LogUtils::Info("不自动登录Facebook, 上次登录类型：", LastLoginType());
  // A token that expires in this very second still passes; an expiry of 0 never does.
  if (ExpireTimestamp < GetNowTimestamp())
    return LogUtils::Info("不自动登录Facebook, token有效期超时了, 超时时间戳：", ExpireTimestamp);
  if (AccessToken.empty() || UserID.empty())
    return LogUtils::Info("不自动登录Facebook, AccessToken或UserID为空, UserID: ", UserID);
  LoginManager::Instance().LoginCurrentFacebookUser();
}

// ---- the interactive login ----

void FacebookLoginManager::RequestLogin(framework::Callback onSuccess, framework::Callback onFailed) {
  constexpr int64_t kEditorTokenLifetime = 86400;  // s
  successCallback_ = std::move(onSuccess);
  failedCallback_ = std::move(onFailed);
  // Locked before the first step, so both ways out, success and termination, have to unlock again.
  framework::NetworkLoadingManager::Instance().ShowLoadingImmediatelyAndLock();
  // The editor skips the sign-in program and goes on with an empty ID and token. The expiry is one
  // day ahead: at 1000000 it becomes 1086400.
  if (framework::AppReleaseMode::isEditor) {
    UserID.clear();
    AccessToken.clear();
    ExpireTimestamp = GetNowTimestamp() + kEditorTokenLifetime;
    LogUtils::Info("编辑器模式下，直接请求个人信息");
    return RequestSelfInfo();
  }
  const auto onResult = [this](const FacebookLoginResult& result) {
    UserID = result.user_id;
    AccessToken = result.access_token;
    LogUtils::Info("Facebook登录结果: user_id: ", UserID);
    if (result.expiration_timestamp.empty())
      LogUtils::Warning("result.expiration_timestamp IsNullOrEmpty, set ExpireTimestamp = 0 ");
    // With 0 this login still goes through, but a later launch finds the token expired and doesn't
    // log in silently.
    ExpireTimestamp = engine::ParseNumber<int64_t>(result.expiration_timestamp).value_or(0);
    RequestSelfInfo();
  };
  FacebookHelper::RequestFacebookLogin(loginProgram_, onResult, [this] { OnLoginProcessTerminated(); });
}

void FacebookLoginManager::RequestSelfInfo() {
  const auto onAnswer = [this](const std::string& json) {
    LogUtils::Info("请求个人信息结果 result: ", json);
    // The parser throws on bad JSON or a missing ID. Caught here, that ends the login properly;
    // otherwise the screen would stay locked.
    try {
      MeInfo = FacebookHelper::ParseFacebookSelfInfo(json);
    } catch (const std::exception& error) {
      LogUtils::Error("请求个人信息错误，", error.what());
      return OnLoginProcessTerminated();
    }
    RequestFriendInfo();
  };
  LogUtils::Info("UserID: ", UserID, ", ExpireTimestamp: ", ExpireTimestamp);
  HttpManager::Instance().RequestSelfInfo(UserID, AccessToken, onAnswer, [this] {
    LogUtils::Warning("请求个人信息错误回调");
    OnLoginProcessTerminated();
  });
}

void FacebookLoginManager::RequestFriendInfo() {
  const auto onAnswer = [this](const std::string& json) {
    LogUtils::Info("请求好友信息，result: ", json);
    try {
      // Assigned only once the whole answer is parsed, so a bad one leaves the previous list. A
      // bad list also fails the login, although the profile has already arrived.
      FriendList = FacebookHelper::ParseFacebookFriendInfo(json);
    } catch (const std::exception& error) {
      LogUtils::Error("请求好友信息错误，", error.what());
      return OnLoginProcessTerminated();
    }
    OnLoginProcessSuccess();
  };
  HttpManager::Instance().RequestFriendInfo(AccessToken, onAnswer, [this] {
    LogUtils::Warning("请求好友信息错误回调");
    OnLoginProcessTerminated();
  });
}

void FacebookLoginManager::OnLoginProcessSuccess() {
  // MeInfo is dereferenced unchecked: this method is reached only through RequestSelfInfo, which
  // has filled it.
  LogUtils::Info("Facebook登录成功! ", MeInfo->NickName, UserID, " headUrl: ", MeInfo->HeadUrl,
                 " FriendList.Count: ", FriendList.size());
  framework::NetworkLoadingManager::Instance().UnlockAndCloseLoadingImmediately();
  failedCallback_ = {};
  // The member is emptied before the call, so a callback that starts another login doesn't have
  // its new callbacks wiped afterwards.
  if (const auto callback = std::exchange(successCallback_, {})) callback();
}

void FacebookLoginManager::OnLoginProcessTerminated() {
  LogUtils::Warning("登录终止，返回登录界面");
  UserID.clear();
  AccessToken.clear();
  ExpireTimestamp = 0;
  // Saving after the clearing replaces the cached token with empty values, provided the current
  // login is a social one. MeInfo and FriendList are not cleared.
  SaveToken();
  framework::NetworkLoadingManager::Instance().UnlockAndCloseLoadingImmediately();
  successCallback_ = {};
  if (const auto callback = std::exchange(failedCallback_, {})) callback();
}

}  // namespace gameplay
