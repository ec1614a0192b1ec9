#include "tracks/LapCurve.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"

namespace tracks {

LapCurve::LapCurve(std::vector<Key> keys, float length) : keys_(std::move(keys)), length_(length) {
  for (Key& key : keys_) key.along = engine::Repeat(key.along, length);
  std::stable_sort(keys_.begin(), keys_.end(), [](const Key& a, const Key& b) { return a.along < b.along; });
  const size_t count = keys_.size();
  const auto step = [&](size_t i) {  // from key i to the next one
    const Key &from = keys_[i % count], &to = keys_[(i + 1) % count];
    const float run = engine::Repeat(to.along - from.along, length_);
    return Key{run > 0 ? run : length_, to.value - from.value};
  };
  for (size_t i = 0; i < count; ++i) {
    const Key before = step(i + count - 1);
    const Key after = step(i);
    const float a = before.value / before.along;
    const float b = after.value / after.along;
    // The harmonic mean keeps the curve from overshooting; level where the direction changes.
    const float weight = (before.along + 2 * after.along) / (3 * (before.along + after.along));
    slopes_.push_back(a * b <= 0 ? 0 : a * b / (weight * b + (1 - weight) * a));
  }
}

float LapCurve::At(float along) const {
  if (keys_.empty()) return 0;
  const size_t count = keys_.size();
  along = engine::Repeat(along, length_);
  const auto later =
      std::upper_bound(keys_.begin(), keys_.end(), along, [](float at, const Key& key) { return at < key.along; });
  const size_t next = static_cast<size_t>(later - keys_.begin()) % count;
  const size_t last = (next + count - 1) % count;
  const Key& from = keys_[last];
  const Key& to = keys_[next];
  const float run = engine::Repeat(to.along - from.along, length_);
  const float whole = run > 0 ? run : length_;
  const float t = engine::Repeat(along - from.along, length_) / whole;
  const float t2 = t * t;
  const float t3 = t2 * t;
  return from.value * (2 * t3 - 3 * t2 + 1) + to.value * (3 * t2 - 2 * t3) +
         (slopes_[last] * (t3 - 2 * t2 + t) + slopes_[next] * (t3 - t2)) * whole;
}

}  // namespace tracks
