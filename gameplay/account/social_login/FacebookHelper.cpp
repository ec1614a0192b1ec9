/*
 * Starts the external sign-in program and turns the JSON of the social network into plain structs.
 * The two kinds of input fail differently: a bad login result ends in the error callback, while a
 * bad profile or friend list throws to the caller.
 */
#include "gameplay/account/social_login/FacebookHelper.hpp"

#include <nlohmann/json.hpp>

#include "framework/utils/LogUtils.hpp"
#include "platform/BackgroundPrograms.hpp"

namespace gameplay::FacebookHelper {
namespace {

using nlohmann::json;

/// A number is taken as its text; anything else that isn't a string reads as empty.
std::string TextAt(const json& object, const char* pointer) {
  // A JSON pointer walks nested objects, so "/picture/data/url" needs no checks on the way. The
  // test with contains matters, as at would throw for a missing step.
  const json::json_pointer path(pointer);
  if (!object.contains(path)) return "";
  const json& value = object.at(path);
  // An expiry sent as the number 4102444800 thus reads the same as the quoted "4102444800".
  if (value.is_number()) return value.dump();
  return value.is_string() ? value.get<std::string>() : "";
}

PersonInfo ParsePersonInfo(const json& person) {
  // The ID is the one required field; a missing name, picture or mail address is left empty.
  if (TextAt(person, "/id").empty()) throw std::runtime_error("a person has no ID");
  return {TextAt(person, "/name"), TextAt(person, "/picture/data/url"), TextAt(person, "/id"),
          TextAt(person, "/email")};
}

/// The raw result holds the token, so neither it nor a parser's error text is logged.
std::optional<FacebookLoginResult> ParseLoginResult(const std::optional<std::string>& raw) {
  if (!raw) {
    framework::LogUtils::Warning("[Facebook] result == null, return");
    return std::nullopt;
  }
  // With false as the last argument, broken JSON gives a discarded value instead of an exception.
  // TextAt finds nothing in it, so "<html>" ends as an empty response below.
  const json result = json::parse(*raw, nullptr, false);
  const FacebookLoginResult login{TextAt(result, "/user_id"), TextAt(result, "/access_token"),
                                  TextAt(result, "/expiration_timestamp")};
  // The expiry may be missing, since the login can go on without it.
  if (!login.user_id.empty() && !login.access_token.empty()) return login;
  framework::LogUtils::Warning("[Facebook] empty response");
  return std::nullopt;
}

}  // namespace

void RequestFacebookLogin(const std::string& program, std::function<void(const FacebookLoginResult&)> callback,
                          std::function<void()> errorCallback) {
  constexpr std::chrono::minutes kTimeout{2};  // the player signs in meanwhile
  // In this case the error callback runs before the function returns, so the caller must have its
  // state ready beforehand.
  if (program.empty()) {
    framework::LogUtils::Warning("[Facebook] result error: ", "no social network is configured");
    return errorCallback();
  }
  // Both callbacks are copied into the handler, which outlives this call while the program runs.
  const auto onLoginResult = [callback, errorCallback](const std::optional<std::string>& raw) {
    const std::optional<FacebookLoginResult> result = ParseLoginResult(raw);
    return result ? callback(*result) : errorCallback();
  };
  platform::BackgroundPrograms::Instance().Run({program, "public_profile", "user_friends"}, kTimeout, onLoginResult);
}

PersonInfo ParseFacebookSelfInfo(const std::string& text) {
  return ParsePersonInfo(json::parse(text));
}

std::vector<PersonInfo> ParseFacebookFriendInfo(const std::string& text) {
  const json answer = json::parse(text);
  std::vector<PersonInfo> friends;
  // Asking for an array by reference throws for any other type. Without it, a null "data" would be
  // looped over as empty and pass for a player without friends. One person without an ID rejects
  // the whole list.
  for (const json& person : answer.at("data").get_ref<const json::array_t&>())
    friends.push_back(ParsePersonInfo(person));
  return friends;
}

}  // namespace gameplay::FacebookHelper
