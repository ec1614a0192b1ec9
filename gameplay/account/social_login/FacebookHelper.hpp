#pragma once
#include <functional>
#include <string>
#include <vector>

#include "gameplay/account/social_login/FacebookLoginManager.hpp"

namespace gameplay {

struct FacebookLoginResult {
  std::string user_id;
  std::string access_token;
  std::string expiration_timestamp;
};

/// The stand-in for the social network's SDK, and the parsers of its JSON. The parsers throw on malformed input.
namespace FacebookHelper {

/// Runs the login program with the read permissions as its arguments. It prints the raw login result, or nothing if
/// the player cancelled.
void RequestFacebookLogin(const std::string& program, std::function<void(const FacebookLoginResult&)> callback,
                          std::function<void()> errorCallback);
PersonInfo ParseFacebookSelfInfo(const std::string& json);
std::vector<PersonInfo> ParseFacebookFriendInfo(const std::string& json);

}  // namespace FacebookHelper

}  // namespace gameplay
