/*
 * Turns the configured commands into callbacks that run a child process and feed it the mail or
 * the token. A hook whose command is empty stays unset.
 */
#include "server/Hooks.hpp"

#include "engine/core/RunProgram.hpp"

namespace server {

Hooks ProgramHooks(const Settings& settings) {
  Hooks hooks;
  if (!settings.mailCommand.empty())
    hooks.sendCheckCode = [command = settings.mailCommand](const std::string& account, const std::string& code) {
      const std::string mail = "To: " + account + "\nSubject: Your check code for Tessavin\n\nYour check code is " +
                               code + ". It is valid for ten minutes.\n";
      return engine::RunProgram({command, account}, mail).has_value();
    };
  if (!settings.socialCommand.empty())
    hooks.findSocialUser = [command = settings.socialCommand](const std::string& token) {
      std::optional<std::string> user = engine::RunProgram({command}, token);
      // For blank output, npos + 1 wraps to 0, so the ID becomes empty and CheckSocialUser rejects
      // it.
      if (user) user->resize(user->find_last_not_of("\r\n ") + 1);
      return user;
    };
  return hooks;
}

}  // namespace server
