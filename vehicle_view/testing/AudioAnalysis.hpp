#pragma once
#include <numbers>
#include <span>

#include "engine/audio/Mixer.hpp"

/// Signal analysis for audio tests: mono samples at the recording rate.
namespace vehicle_view {

constexpr int kRate = engine::Mixer::kRecordingRate;

inline float Rms(std::span<const float> mix) {
  double sum = 0;
  for (const float sample : mix) sum += sample * sample;
  return std::sqrt(static_cast<float>(sum / static_cast<double>(mix.size())));
}

inline float Power(std::span<const float> mix, float frequency) {
  double re = 0;
  double im = 0;
  for (size_t i = 0; i < mix.size(); ++i) {
    const double phase = 2 * std::numbers::pi * frequency * static_cast<double>(i) / kRate;
    const double window = 1 - std::cos(2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(mix.size()));
    re += window * mix[i] * std::cos(phase);
    im += window * mix[i] * std::sin(phase);
  }
  return static_cast<float>(re * re + im * im);
}

/// Estimates the fundamental by a harmonic sum near `expected`; returns its ratio to `expected`.
inline float Pitch(std::span<const float> mix, float expected) {
  float best = 0;
  float found = 0;
  for (float factor = 0.9f; factor < 1.1f; factor += 0.01f) {
    float power = 0;
    for (int harmonic = 1; harmonic <= 4; ++harmonic)
      power += Power(mix, expected * factor * static_cast<float>(harmonic));
    if (power <= best) continue;
    best = power;
    found = factor;
  }
  return found;
}

/// Click detector: high-pass filters the signal and returns the largest ratio of a window's peak to its neighbours'
/// median.
inline float WorstClick(std::vector<float> mix) {
  constexpr size_t kWindow = kRate / 50;
  constexpr size_t kAround = 8;
  for (int order = 0; order < 6; ++order)
    for (size_t i = mix.size() - 1; i > 0; --i) mix[i] -= mix[i - 1];
  std::vector<float> jumps;
  for (size_t start = kWindow; start + kWindow < mix.size(); start += kWindow) {
    float& peak = jumps.emplace_back(0);
    for (size_t i = start; i < start + kWindow; ++i) peak = std::max(peak, std::abs(mix[i]));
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
