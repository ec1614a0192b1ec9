#pragma once
#include <algorithm>
#include <chrono>
#include <cstdint>
#include <unordered_map>

namespace server {

/// Token buckets, one per key: a user, a client address or a mailbox. They outlive the connections. A bucket is
/// represented by the time at which it is full again. `nowMs` comes from Clock::SteadyMilliseconds.
template <class Key>
class RateLimiter {
 public:
  using Time = std::chrono::microseconds;  // generous limits allow several actions a millisecond

  /// Allows `burst` actions at once, and then one per interval.
  RateLimiter(int64_t burst, Time interval) : interval_(interval), capacity_(burst * interval) {}

  /// Allows `count` actions at once, and then as many again in the course of a minute or of ten.
  static RateLimiter PerMinute(int64_t count) { return {count, kMinute / std::max<int64_t>(1, count)}; }
  static RateLimiter PerTenMinutes(int64_t count) { return {count, 10 * kMinute / std::max<int64_t>(1, count)}; }

  bool CanTake(const Key& key, int64_t nowMs) const {
    const Time now = std::chrono::milliseconds(nowMs);
    const auto bucket = fullAt_.find(key);
    const Time fullAt = bucket == fullAt_.end() ? now : std::max(bucket->second, now);
    return fullAt + interval_ <= now + capacity_;
  }

  bool TryTake(const Key& key, int64_t nowMs) {
    if (!CanTake(key, nowMs)) return false;
    const Time now = std::chrono::milliseconds(nowMs);
    if (fullAt_.size() >= sizeLimit_) EraseFullBuckets(now);
    Time& fullAt = fullAt_[key];
    fullAt = std::max(fullAt, now) + interval_;
    return true;
  }

 private:
  /// They are the same as none. Without this, strangers could fill the memory with ever new keys.
  void EraseFullBuckets(Time now) {
    std::erase_if(fullAt_, [&](const auto& bucket) { return bucket.second <= now; });
    sizeLimit_ = std::max(kMinSizeLimit, 2 * fullAt_.size());
  }

  static constexpr Time kMinute = std::chrono::minutes(1);
  static constexpr size_t kMinSizeLimit = 1024;
  Time interval_;
  Time capacity_;
  size_t sizeLimit_ = kMinSizeLimit;
  std::unordered_map<Key, Time> fullAt_;
};

}  // namespace server
