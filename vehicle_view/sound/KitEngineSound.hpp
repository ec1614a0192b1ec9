#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

/// A simple crossfaded engine sound from the car's `qvc_engineSound` preset, for cars without a LayeredEngineSound.
class KitEngineSound {
 public:
  /// Loudness of each rev band before the throttle counts, 0 to 1.
  float idleFadeVolume = 0;
  float lowFadeVolume = 0;
  float medFadeVolume = 0;
  float highFadeVolume = 0;
  float maxFadeVolume = 0;
  float audEngineRPMNormalized = 0;  ///< normalised rpm including the oscillation

  /// For tuning screens: while active, the sound follows these inputs and the car stays in neutral at idle.
  bool activeEngineSoundTest = false;
  float engineRPMTest = 0;
  float throttleInputTest = 0;
  int currentGearTest = 0;

  void Run(QVC_Main& car);
  void DestroyReverse() { voices_[kReverse] = nullptr; }
  void DestroyMaximum() { voices_[kMaximum] = nullptr; }
  void DestroyAll() { voices_ = {}; }

 private:
  enum Layer { kIdle, kLowOn, kLowOff, kMediumOn, kMediumOff, kHighOn, kHighOff, kMaximum, kReverse, kLayerCount };

  void FadeBands(const QVC_Main& car, float revs, int gear);
  void PlayBands(QVC_Main& car, float throttle, float masterVolume, float pitch);
  void Play(QVC_Main& car, Layer layer, const std::string& clip, float volume, float pitch);

  std::array<std::unique_ptr<VehicleVoice>, kLayerCount> voices_;
  EngineAudioOptions style_ = EngineAudioOptions::Three_Channel;
  float alphaSoundOscilation_ = 0;  ///< radians
};

}  // namespace vehicle_view
