#pragma once
#include <functional>
#include <optional>
#include <string>

#include "server/Settings.hpp"

namespace server {

/// What a server asks of its surroundings. Called on threads of the server, where they may take some seconds.
struct Hooks {
  /// Brings a check code to whoever registers; false when that failed. Without it nobody can register.
  std::function<bool(const std::string& account, const std::string& code)> sendCheckCode;
  /// Asks the social network whose access token this is: the user's ID, or nothing. Without it nobody can log in so.
  std::function<std::optional<std::string>(const std::string& token)> findSocialUser;
};

/// Hooks that run the programs of these settings.
Hooks ProgramHooks(const Settings& settings);

}  // namespace server
