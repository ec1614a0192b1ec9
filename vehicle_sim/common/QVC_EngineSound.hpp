/*
 * Describes an engine's sound as plain data: which clips belong to it, how loud and how high each
 * is played, and where the bands fade.
 */
#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

enum class EngineAudioOptions { One_Channel, Two_Channel, Three_Channel };
// The argument only selects the overload. The names stand in the order of the enumerators, so a
// new enumerator needs its name at the same position.
constexpr auto NamesOf(EngineAudioOptions) {
  return std::to_array<const char*>({"One_Channel", "Two_Channel", "Three_Channel"});
}

/// An engine sound preset: on-load and off-load clips per rpm band, and their crossfades.
struct QVC_EngineSound {
  FIELDS(QVC_EngineSound)
  FIELD(int, priority, 0);
  FIELD(std::string, engineSoundName);
  FIELD(EngineAudioOptions, engineSoundStyle, EngineAudioOptions::Three_Channel);
  FIELD(float, lowFadeRange, 0.2f);
  FIELD(float, medFadeRange, 0.2f);
  FIELD(float, highFadeRange, 0.2f);
  FIELD(float, maxFadeRange, 0.2f);
  // The default ends rise from band to band, 0.3, 0.75, 1.1 and 1.2, so values above 1 are
  // allowed.
  FIELD(float, lowFadeVolumeEnd, 0.3f);
  FIELD(float, medFadeVolumeEnd, 0.75f);
  FIELD(float, highFadeVolumeEnd, 1.1f);
  FIELD(float, maxFadeVolumeEnd, 1.2f);
  FIELD(std::string, audioClip_Engine_idle);
  FIELD(std::string, audioClip_Engine_start);
  FIELD(std::string, audioClip_Engine_reverse);
  FIELD(std::string, audioClip_Engine_maximum);
  // Only the high, medium and low bands have separate on and off clips; idle, start, reverse and
  // maximum have one each.
  FIELD(std::string, audioClip_Engine_highOn);
  FIELD(std::string, audioClip_Engine_highOff);
  FIELD(std::string, audioClip_Engine_mediumOn);
  FIELD(std::string, audioClip_Engine_mediumOff);
  FIELD(std::string, audioClip_Engine_lowOn);
  FIELD(std::string, audioClip_Engine_lowOff);
  FIELD(float, engineSoundVolume, 1);
  // Each of the ten clips has its own volume, besides engineSoundVolume for the whole preset.
  FIELD(float, volumeEngineStart, 1);
  FIELD(float, volumeEngineIdle, 1);
  FIELD(float, volumeEngineLowOff, 1);
  FIELD(float, volumeEngineLowOn, 1);
  FIELD(float, volumeEngineMediumOff, 1);
  FIELD(float, volumeEngineMediumOn, 1);
  FIELD(float, volumeEngineHighOff, 1);
  FIELD(float, volumeEngineHighOn, 1);
  FIELD(float, volumeEngineMaximumRPM, 1);
  FIELD(float, volumeEngineReverse, 1);
  FIELD(float, pitchEngineStart, 1);
  FIELD(float, pitchEngineIdle, 1);
  // The on and off clips of a band share one pitch, although their volumes are separate.
  FIELD(float, pitchEngineLow, 0.681f);
  FIELD(float, pitchEngineMedium, 0.937f);
  FIELD(float, pitchEngineHigh, 0.29f);
  FIELD(float, pitchEngineMaximumRPM, 1);
  FIELD(float, pitchEngineReverse, 1);
  FIELD(float, pitchEngineMainMin, 3);
  FIELD(float, pitchEngineMainMax, 8);
  FIELD(bool, rpmOscillation);
  FIELD(float, rpmOscillationAmplitude, 0.5f);
  FIELD(float, rpmOscillationFrequency, 0.5f);
};

}  // namespace vehicle_sim
