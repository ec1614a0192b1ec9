#pragma once
#include <algorithm>
#include <cstdint>
#include <unordered_map>

namespace server {

/// Token buckets, one per key: a user, a client address or a mailbox. They outlive the connections. A bucket is
/// represented by the time at which it is full again. Times come from Clock::SteadyMilliseconds.
template <class Key>
class RateLimiter {
 public:
  /// Allows `burst` actions at once, and then one per interval.
  RateLimiter(int64_t burst, int64_t intervalMs) : intervalMs_(intervalMs), capacityMs_(burst * intervalMs) {}

  /// Allows `count` actions at once, and then as many again in the course of a minute or of ten.
  static RateLimiter PerMinute(int64_t count) { return {count, kMinuteMs / std::max<int64_t>(1, count)}; }
  static RateLimiter PerTenMinutes(int64_t count) { return {count, 10 * kMinuteMs / std::max<int64_t>(1, count)}; }

  bool CanTake(const Key& key, int64_t nowMs) const {
    const auto bucket = fullAtMs_.find(key);
    const int64_t fullAt = bucket == fullAtMs_.end() ? nowMs : std::max(bucket->second, nowMs);
    return fullAt + intervalMs_ <= nowMs + capacityMs_;
  }

  bool TryTake(const Key& key, int64_t nowMs) {
    if (!CanTake(key, nowMs)) return false;
    if (fullAtMs_.size() >= sizeLimit_) EraseFullBuckets(nowMs);
    int64_t& fullAt = fullAtMs_[key];
    fullAt = std::max(fullAt, nowMs) + intervalMs_;
    return true;
  }

 private:
  /// They are the same as none. Without this, strangers could fill the memory with ever new keys.
  void EraseFullBuckets(int64_t nowMs) {
    std::erase_if(fullAtMs_, [&](const auto& bucket) { return bucket.second <= nowMs; });
    sizeLimit_ = std::max(kMinSizeLimit, 2 * fullAtMs_.size());
  }

  static constexpr int64_t kMinuteMs = 60'000;
  static constexpr size_t kMinSizeLimit = 1024;
  int64_t intervalMs_;
  int64_t capacityMs_;
  size_t sizeLimit_ = kMinSizeLimit;
  std::unordered_map<Key, int64_t> fullAtMs_;
};

}  // namespace server
