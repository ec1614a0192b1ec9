#pragma once
#include <numbers>
#include <span>

#include "engine/audio/Mixer.hpp"

/// Measures of a recorded mix, for tests: one ear, at the recording's rate.
namespace vehicle_view {

constexpr int kRate = engine::Mixer::kRecordingRate;

inline float Loudness(std::span<const float> mix) {
  double sum = 0;
  for (const float sample : mix) sum += sample * sample;
  return std::sqrt(static_cast<float>(sum / static_cast<double>(mix.size())));
}

inline float Power(std::span<const float> mix, float frequency) {
  double re = 0, im = 0;
  for (size_t i = 0; i < mix.size(); ++i) {
    const double turn = 2 * std::numbers::pi * frequency * static_cast<double>(i) / kRate;
    const double window = 1 - std::cos(2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(mix.size()));
    re += window * mix[i] * std::cos(turn);
    im += window * mix[i] * std::sin(turn);
  }
  return static_cast<float>(re * re + im * im);
}

/// How many times per second the cylinders fire, by ear, near what is expected: 1 when it is that.
inline float Pitch(std::span<const float> mix, float expected) {
  float best = 0, found = 0;
  for (float factor = 0.9f; factor < 1.1f; factor += 0.01f) {
    float power = 0;
    for (int harmonic = 1; harmonic <= 4; ++harmonic)
      power += Power(mix, expected * factor * static_cast<float>(harmonic));
    if (power > best) best = power, found = factor;
  }
  return found;
}

/// A click has all frequencies, an engine hardly any of the highest: the largest jump among them, beside what is usual
/// around it.
inline float WorstClick(std::vector<float> mix) {
  constexpr size_t kWindow = kRate / 50, kAround = 8;
  for (int order = 0; order < 6; ++order)
    for (size_t i = mix.size() - 1; i > 0; --i) mix[i] -= mix[i - 1];
  std::vector<float> jumps;
  for (size_t start = kWindow; start + kWindow < mix.size(); start += kWindow) {
    float& most = jumps.emplace_back(0);
    for (size_t i = start; i < start + kWindow; ++i) most = std::max(most, std::abs(mix[i]));
  }
  float worst = 0;
  for (size_t i = kAround; i + kAround < jumps.size(); ++i) {
    std::vector<float> around(&jumps[i - kAround], &jumps[i + kAround] + 1);
    std::nth_element(around.begin(), around.begin() + kAround, around.end());
    worst = std::max(worst, jumps[i] / around[kAround]);
  }
  return worst;
}

}  // namespace vehicle_view
