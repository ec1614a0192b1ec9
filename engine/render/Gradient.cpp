/*
 * Walks the colour keys and the alpha keys separately, then joins the two results into one colour.
 */
#include "engine/render/Gradient.hpp"

#include "engine/math/Numbers.hpp"

namespace engine {

namespace {

/// Linear interpolation between keys, clamped at both ends.
template <class Key, class Value>
Value Interpolate(const std::vector<Key>& keys, Value Key::*value, float time, const Value& fallback) {
  if (keys.empty()) return fallback;
  // Time 0.4 between keys at 0.2 and 0.6 gives the halfway value; from the last key's time onwards
  // no pair matches.
  for (size_t i = 1; i < keys.size(); ++i)
    if (time < keys[i].time)
      return Lerp(keys[i - 1].*value, keys[i].*value, InverseLerp(keys[i - 1].time, keys[i].time, time));
  return keys.back().*value;
}

}  // namespace

Color Gradient::Evaluate(float time) const {
  return Interpolate(colorKeys, &ColorKey::color, time, Color{})
      .WithAlpha(Interpolate(alphaKeys, &AlphaKey::alpha, time, 1.0f));
}

}  // namespace engine
