#pragma once
#include <cmath>
#include <numbers>

#include "engine/audio/SoundClip.hpp"

namespace engine {

/// For tests: a sine wave at about a quarter of full scale.
inline Asset<SoundClip> TestTone(float frequency, float seconds) {
  constexpr int kSampleRate = 48000;
  std::vector<int16_t> samples;
  for (int i = 0; i < static_cast<int>(seconds * kSampleRate); ++i) {
    const double wave = std::sin(2 * std::numbers::pi * frequency * i / kSampleRate);
    samples.push_back(static_cast<int16_t>(std::lround(8000 * wave)));
  }
  return SoundClip::Make(std::move(samples), 1, kSampleRate);
}

}  // namespace engine
