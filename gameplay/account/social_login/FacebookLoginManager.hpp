#pragma once
#include <optional>
#include <string>
#include <vector>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace gameplay {

struct PersonInfo {
  std::string NickName;
  std::string HeadUrl;  ///< empty for a person without a picture
  std::string Facebook_UserID;
  std::string Facebook_Email;
};

/// The social network's side of a social login: the token cache, the interactive sign-in, and the profile and friend
/// list from the graph service. LoginManager then logs in to the game server with the token.
class FacebookLoginManager : public framework::ManagerSingleton<FacebookLoginManager> {
 public:
  /// No social network comes with the game: these settings connect one. See FacebookHelper for the program.
  void Configure(std::string loginProgram, std::string graphUrl);
  bool IsConfigured() const;
  void Init() override;

  void CheckFacebookAutoLogin();  ///< logs in silently if the last login was social and its token is still valid
  /// Locks the screen until it calls exactly one of the two.
  void RequestLogin(framework::Callback onSuccess, framework::Callback onFailed);
  void LoadToken();
  void SaveToken();  ///< only during a social login

  std::string UserID;
  std::string AccessToken;
  int64_t ExpireTimestamp = 0;  ///< Unix seconds; 0: none
  std::optional<PersonInfo> MeInfo;
  std::vector<PersonInfo> FriendList;

 private:
  void RequestSelfInfo();
  void RequestFriendInfo();
  void OnLoginProcessSuccess();
  void OnLoginProcessTerminated();

  std::string loginProgram_;
  framework::Callback successCallback_;
  framework::Callback failedCallback_;
};

}  // namespace gameplay
