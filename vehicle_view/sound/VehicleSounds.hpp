#pragma once
#include "engine/audio/Sound.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

class CarSound;

/// Plays the cars' sounds as 3D voices that follow their objects, with Doppler. Add it after engine::Sound.
class VehicleSounds : public System, public VehicleAudio {
 public:
  explicit VehicleSounds(World& world);
  ~VehicleSounds() override;

  std::unique_ptr<VehicleVoice> Play(const VoiceRequest& request, Object& at) override;
  float ClipLength(const std::string& clip) const override;
  void AddReverbZone(Object& at, int preset) override;  ///< an engine::ReverbPreset

  float masterVolume = 1;           ///< the player's setting; scales every voice
  CarSound* followedCar = nullptr;  ///< the one whose interior or exterior filter is on the shared mixer group

  void Layout() override;  ///< after all cars and cameras have moved

  // The game doesn't use these yet.
  void SetDoppler(const Object& emitter, float level);              ///< of the voices that are playing on it
  static void AddLowPassFilter(VehicleVoice& voice, float cutoff);  ///< Hz; for a voice that Play has returned
  static void DestroyLowPassFilter(VehicleVoice& voice) { AddLowPassFilter(voice, engine::kNoLowPass); }

 private:
  class Voice;

  World& world_;
  engine::Mixer& mixer_;
  std::vector<Voice*> voices_;
};

}  // namespace vehicle_view
