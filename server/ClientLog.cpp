/*
 * Logs lines while their address is within its limit and counts the others.
 */
#include "server/ClientLog.hpp"

namespace server {

void ClientLog::Add(engine::LogLevel level, const std::string& address, const std::string& text) {
  if (!limit_.TryTake(address, clock_.SteadyMilliseconds())) {
    ++omitted_[address];
    return;
  }
  // Removes the counter as well, so counting restarts at 0 for the address.
  const auto omitted = omitted_.extract(address);
  const std::string note =
      omitted ? " (" + std::to_string(omitted.mapped()) + " lines of this address were left out before)" : "";
  engine::Log(level, text + note);
}

}  // namespace server
