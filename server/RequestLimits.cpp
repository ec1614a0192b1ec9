#include "server/RequestLimits.hpp"

namespace server {

bool RequestLimits::TryTake(Session& session) {
  const int64_t now = clock_.SteadyMilliseconds();
  const bool isLoggedIn = session.state != Session::Connected;
  const bool isWithinOwnLimit = !isLoggedIn || byPlayer_.CanTake(session.user, now);
  if (isWithinOwnLimit && byAddress_.TryTake(session.Network(), now)) {
    if (isLoggedIn) byPlayer_.TryTake(session.user, now);
    return true;
  }
  if (!session.isHeldBack)
    session.Log(engine::LogLevel::Warning, "holding back requests of " + session.Name() + ": " +
                                               (isWithinOwnLimit ? "maxRequestsPerAddress" : "maxRequestsPerPlayer") +
                                               " is used up");
  session.isHeldBack = true;
  return false;
}

}  // namespace server
