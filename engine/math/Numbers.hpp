#pragma once
#include <algorithm>
#include <cmath>

namespace engine {

constexpr float kPi = 3.14159265358979f;
constexpr float kDegrees = kPi / 180;  ///< degrees to radians: std::sin(turn * kDegrees)

constexpr float Clamp01(float value) {
  return value < 0 ? 0 : value > 1 ? 1 : value;
}
constexpr float Square(float value) {
  return value * value;
}

/// Every blend limits its weight to 0..1.
template <class T>
constexpr T Lerp(const T& from, const T& to, float weight) {
  return from + (to - from) * Clamp01(weight);
}
/// Where `value` lies between the two, 0 to 1; 0 when they are equal.
constexpr float InverseLerp(float from, float to, float value) {
  return from == to ? 0 : Clamp01((value - from) / (to - from));
}
/// At most `step` nearer to the target.
constexpr float MoveTowards(float value, float target, float step) {
  return target - value > step ? value + step : value - target > step ? value - step : target;
}

inline int RoundToInt(float value) {
  return static_cast<int>(std::nearbyint(value));
}  ///< halves to even
constexpr int TruncateToInt(float value) {
  return static_cast<int>(value);
}  ///< toward zero

/// `value` counted from 0 up to, but not including, `length`; negative values come from the other end.
inline float Repeat(float value, float length) {
  const float rest = value - std::floor(value / length) * length;
  return rest >= length || rest < 0 ? 0 : rest;
}
/// The short way from one direction to another, -180 to 180 degrees.
inline float DeltaAngle(float from, float to) {
  const float turn = Repeat(to - from, 360);
  return turn > 180 ? turn - 360 : turn;
}

}  // namespace engine
