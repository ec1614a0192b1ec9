#pragma once
#include <cstdint>

namespace engine {

/// A deterministic pseudo-random number generator (PCG32, XSH RR). The race simulation has its own instance, so that
/// visual and audio effects can't change its sequence.
class Random {
 public:
  explicit Random(uint64_t seed) : state_(seed + kIncrement) { Next(); }

  uint32_t Next() {
    const uint64_t old = state_;
    state_ = old * kMultiplier + kIncrement;
    const auto xorShifted = static_cast<uint32_t>(((old >> 18) ^ old) >> 27);
    const auto rotation = static_cast<uint32_t>(old >> 59);
    return (xorShifted >> rotation) | (xorShifted << ((32 - rotation) & 31));
  }
  /// Excludes `to`, unless both bounds are equal.
  int Range(int from, int to) {
    if (from == to) return from;
    if (from > to) return Range(to + 1, from + 1);
    const auto count = static_cast<uint64_t>(static_cast<int64_t>(to) - from);
    return static_cast<int>(from + static_cast<int64_t>((Next() * count) >> 32));
  }
  /// Both bounds included.
  float Range(float from, float to) { return from + (to - from) * Unit(); }
  float Unit() { return static_cast<float>(Next() >> 8) / kMax24Bit; }  ///< 0 to 1, both included

 private:
  static constexpr uint64_t kMultiplier = 6364136223846793005u;
  static constexpr float kMax24Bit = 16777215.0f;
  static constexpr uint64_t kIncrement = 1442695040888963407u;
  uint64_t state_;
};

}  // namespace engine
