#pragma once
#include <algorithm>
#include <vector>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"

/// Headless vehicle simulation: settings, inputs and ground in; motion and events out.
namespace vehicle_sim {

using namespace engine;  // NOLINT: used throughout

inline constexpr float kFullTurn = 360;           // degrees
inline constexpr float kDegreesPerRpmSecond = 6;  // that a shaft turns in 1 s at 1 rpm
inline constexpr float kInputSnap = 0.001f;       // a smoothed input this close to its target takes its value

/// Converts a duration to reference steps of 1/50 s, for which all damping factors are tuned.
inline float StepFactor(float seconds) {
  constexpr float kReferenceRate = 50;
  return seconds * kReferenceRate;
}

/// Exponential smoothing: moves a value by a fraction of its distance to the target, without overshoot.
template <class T>
void Ease(T& value, const T& target, float fraction) {
  value += (target - value) * Clamp01(fraction);
}

/// Exponential smoothing by a damping factor: 0 follows at once, 1 never. `steps` is the StepFactor of the elapsed
/// time.
template <class T>
void Damp(T& value, const T& target, float damper, float steps) {
  Ease(value, target, (1 - damper) * steps);
}

/// Bounds-checked access for indices that come from content; null when out of range.
template <class T>
const T* ElementAt(const std::vector<T>& list, int index) {
  return index >= 0 && static_cast<size_t>(index) < list.size() ? &list[static_cast<size_t>(index)] : nullptr;
}

}  // namespace vehicle_sim
