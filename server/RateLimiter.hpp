#pragma once
#include <algorithm>
#include <cstdint>
#include <unordered_map>

namespace server {

/// A token bucket per user, which outlives the user's connections. A bucket is represented by the time at which it is
/// full again.
class RateLimiter {
 public:
  /// Allows `burst` actions at once, and then one per interval.
  RateLimiter(int64_t burst, int64_t intervalMs) : intervalMs_(intervalMs), capacityMs_(burst * intervalMs) {}

  bool TryTake(int64_t user, int64_t nowMs) {
    int64_t& fullAt = fullAtMs_[user];
    fullAt = std::clamp(fullAt, nowMs, nowMs + capacityMs_);  // the clock may have been set back
    if (fullAt + intervalMs_ > nowMs + capacityMs_) return false;
    fullAt += intervalMs_;
    return true;
  }

 private:
  int64_t intervalMs_;
  int64_t capacityMs_;
  std::unordered_map<int64_t, int64_t> fullAtMs_;
};

}  // namespace server
