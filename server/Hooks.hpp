#pragma once
#include <functional>
#include <optional>
#include <string>

#include "server/Settings.hpp"

namespace server {

/// Callbacks to external services. They run on worker threads and may block for seconds.
struct Hooks {
  /// Delivers a registration's check code; returns false on failure. If unset, nobody can register.
  std::function<bool(const std::string& account, const std::string& code)> sendCheckCode;
  /// Verifies an access token and returns its owner's ID on the social network. If unset, social login is disabled.
  std::function<std::optional<std::string>(const std::string& token)> findSocialUser;
};

/// Hooks that run the settings' `mailCommand` and `socialCommand` as child processes.
Hooks ProgramHooks(const Settings& settings);

}  // namespace server
