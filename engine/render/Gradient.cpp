#include "engine/render/Gradient.hpp"

#include "engine/math/Numbers.hpp"

namespace engine {

namespace {

/// Between the two keys around a time; constant outside them.
template <class Key, class Value>
Value Between(const std::vector<Key>& keys, Value Key::*value, float time, const Value& none) {
  if (keys.empty()) return none;
  for (size_t i = 1; i < keys.size(); ++i)
    if (time < keys[i].time)
      return Lerp(keys[i - 1].*value, keys[i].*value, InverseLerp(keys[i - 1].time, keys[i].time, time));
  return keys.back().*value;
}

}  // namespace

Color Gradient::Evaluate(float time) const {
  return Between(colorKeys, &ColorKey::color, time, Color{})
      .WithAlpha(Between(alphaKeys, &AlphaKey::alpha, time, 1.0f));
}

}  // namespace engine
