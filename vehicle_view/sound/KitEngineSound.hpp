#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: this part shows what that one simulates

/// The kit's own engine sound, blended by the car's preset `qvc_engineSound`: a simpler one for cars without layered
/// players.
class KitEngineSound {
 public:
  /// Loudness of each rev band before the throttle counts, 0 to 1.
  float idleFadeVolume = 0, lowFadeVolume = 0, medFadeVolume = 0, highFadeVolume = 0, maxFadeVolume = 0;
  float audEngineRPMNormalized = 0;  ///< revs as they sound, as a share of the highest

  void Run(QVC_Main& car);
  void DestroyReverse() { voices_[kReverse] = nullptr; }
  void DestroyMaximum() { voices_[kMaximum] = nullptr; }
  void DestroyAll() { voices_ = {}; }

 private:
  enum Layer { kIdle, kLowOn, kLowOff, kMediumOn, kMediumOff, kHighOn, kHighOff, kMaximum, kReverse, kLayerCount };

  void FadeBands(const QVC_Main& car, float revs);
  void Play(QVC_Main& car, Layer layer, const std::string& clip, float volume, float pitch);

  std::array<std::unique_ptr<VehicleVoice>, kLayerCount> voices_;
  EngineAudioOptions style_ = EngineAudioOptions::Three_Channel;
  float alphaSoundOscilation_ = 0;  ///< radians
};

}  // namespace vehicle_view
