#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/sound/KitEngineSound.hpp"
#include "vehicle_view/sound/LayeredEngineSound.hpp"

namespace vehicle_view {

/// Engine, brake and wind audio of a car. QVC_Main calls it every frame and selects the engine sound: the
/// LayeredEngineSound components below the car, or the simpler KitEngineSound.
class CarSound : public Component, public VehicleEngineSound {
 public:
  FIELDS(CarSound)

  LayeredEngineSound* exterior = nullptr;
  LayeredEngineSound* interior = nullptr;
  KitEngineSound kitSound;

  /// Loads a preset from QVC_Resources by index.
  void LoadEngineSound(size_t preset);

  void ApplyInteriorEngineSound();

  void Wake() override;
  void Disable() override;

  bool HasLayeredPlayers() const override { return exterior && interior; }
  void RunLayeredEngineSound() override;
  void RunQVCEngineSounds() override;
  void DestroyReverseEngineSound() override { kitSound.DestroyReverse(); }
  void DestroyMaximumEngineSound() override { kitSound.DestroyMaximum(); }
  void DestroyAllEngineSounds() override;
  void PlayBrakeSound(float level) override;
  void PlayWindSound(float level) override;

  // The game doesn't use these yet.
  void SaveEngineSound(size_t preset);  ///< for tuning screens: until the program ends
  void Load_audioClip_gearShifting(size_t set);
  void LoadDefaultGearShiftingSounds() { Load_audioClip_gearShifting(0); }
  /// For the followed car only, since all cars share one mixer group: sets its attenuation and low-pass filter.
  void SetInteriorEngineSound(bool isInterior);
  void ResetDoppler() { SwitchDoppler(true); }
  void SwitchDoppler(bool on);

 private:
  void DisablePlayers();
  void SetMasterFilter(float decibels, float cutoff) const;
  /// Starts, updates or stops a loop, depending on its volume.
  void UpdateLoop(std::unique_ptr<VehicleVoice>& voice, bool isOn, const std::string& clip, const std::string& group,
                  float volume, float minVolume, float pitch);

  QVC_Main* car_ = nullptr;
  std::vector<Asset<SoundClip>> preloadedClips_;  ///< loading on first use would cause a hitch
  std::unique_ptr<VehicleVoice> brakes_;
  std::unique_ptr<VehicleVoice> wind_;
};

}  // namespace vehicle_view
