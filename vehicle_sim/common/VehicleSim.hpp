#pragma once
#include <algorithm>
#include <vector>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"

/// Cars as they drive, without any picture, sound or screen: settings, inputs and ground in; motion and events out.
namespace vehicle_sim {

using namespace engine;  // NOLINT: this part stands right on the engine

/// What all dampers are tuned for: steps of 1/50 s. A step of another length counts as this many of them.
inline float StepFactor(float seconds) {
  return seconds * 50;
}

/// Moves a value towards another by a share of the way, never beyond it.
template <class T>
void Ease(T& value, const T& towards, float share) {
  value += (towards - value) * Clamp01(share);
}

/// A damper of 0 lets a value follow at once, one of 1 never. `steps` is the StepFactor of the clock it runs by.
template <class T>
void Damp(T& value, const T& towards, float damper, float steps) {
  Ease(value, towards, (1 - damper) * steps);
}

/// For numbers that come from content: none when the list has no such element.
template <class T>
const T* ElementAt(const std::vector<T>& list, int index) {
  return index >= 0 && static_cast<size_t>(index) < list.size() ? &list[static_cast<size_t>(index)] : nullptr;
}

}  // namespace vehicle_sim
