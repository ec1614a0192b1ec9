#pragma once
#include <cstdint>

namespace engine {

/// A source of random numbers that repeats from its seed. A race has one of its own, so that drawing and sound, which
/// use another, can't change it.
class Random {
 public:
  explicit Random(uint64_t seed) : state_(seed + kIncrement) { Next(); }

  uint32_t Next() {
    const uint64_t old = state_;
    state_ = old * 6364136223846793005u + kIncrement;
    const auto mixed = static_cast<uint32_t>(((old >> 18) ^ old) >> 27);
    const auto turn = static_cast<uint32_t>(old >> 59);
    return (mixed >> turn) | (mixed << ((32 - turn) & 31));
  }
  /// Whole numbers leave out the upper bound; equal bounds give that bound.
  int Range(int from, int to) {
    if (from == to) return from;
    if (from > to) return Range(to + 1, from + 1);
    const auto count = static_cast<uint64_t>(static_cast<int64_t>(to) - from);
    return static_cast<int>(from + static_cast<int64_t>((Next() * count) >> 32));
  }
  /// Both bounds included.
  float Range(float from, float to) { return from + (to - from) * Unit(); }
  float Unit() { return static_cast<float>(Next() >> 8) / 16777215.0f; }  ///< 0 to 1, both included

 private:
  static constexpr uint64_t kIncrement = 1442695040888963407u;
  uint64_t state_;
};

}  // namespace engine
