#pragma once
#include <algorithm>
#include <cmath>

namespace engine {

constexpr float kPi = 3.14159265358979f;
constexpr float kDegrees = kPi / 180;  ///< degrees to radians: std::sin(angle * kDegrees)

constexpr float Clamp01(float value) {
  if (value < 0) return 0;
  return value > 1 ? 1 : value;
}
constexpr float Square(float value) {
  return value * value;
}

/// Linear interpolation. Like all interpolation in the engine, it clamps the weight to 0..1.
template <class T>
constexpr T Lerp(const T& from, const T& to, float weight) {
  return from + (to - from) * Clamp01(weight);
}
/// The fraction of the way from `from` to `to` at which `value` lies, clamped to 0..1; 0 if both are equal.
constexpr float InverseLerp(float from, float to, float value) {
  return from == to ? 0 : Clamp01((value - from) / (to - from));
}
/// Moves `value` towards `target` by at most `step`.
constexpr float MoveTowards(float value, float target, float step) {
  if (target - value > step) return value + step;
  if (value - target > step) return value - step;
  return target;
}

/// Rounds half to even.
inline int RoundToInt(float value) {
  return static_cast<int>(std::nearbyint(value));
}
/// Rounds towards zero.
constexpr int TruncateToInt(float value) {
  return static_cast<int>(value);
}

/// A duration in frames of 1/60 s, for motion that is defined per frame.
constexpr float FramesIn(float seconds) {
  return seconds * 60;
}

/// Wraps `value` into [0, length), negative values included.
inline float Repeat(float value, float length) {
  const float remainder = value - std::floor(value / length) * length;
  return remainder >= length || remainder < 0 ? 0 : remainder;
}

// The game doesn't use this yet.

/// The shortest signed difference between two angles, -180 to 180 degrees.
inline float DeltaAngle(float from, float to) {
  const float delta = Repeat(to - from, 360);
  return delta > 180 ? delta - 360 : delta;
}

}  // namespace engine
