#pragma once
#include <string>

#include "engine/core/Clock.hpp"
#include "server/RateLimiter.hpp"
#include "server/Session.hpp"
#include "server/Settings.hpp"

namespace server {

/// Limits how fast players may ask: far above what the game ever sends, but low enough that nobody wears out the disk
/// or slows down the others. The address has a limit of its own, because it may have any number of guests.
class RequestLimits {
 public:
  RequestLimits(const Settings& settings, const engine::Clock& clock)
      : byPlayer_(RateLimiter<int64_t>::PerMinute(settings.maxRequestsPerPlayer)),
        byAddress_(RateLimiter<std::string>::PerMinute(settings.maxRequestsPerAddress)),
        clock_(clock) {}

  /// Counts the session's next request. Returns false if it must wait.
  bool TryTake(Session& session);

 private:
  RateLimiter<int64_t> byPlayer_;  ///< by user ID
  RateLimiter<std::string> byAddress_;
  const engine::Clock& clock_;
};

}  // namespace server
