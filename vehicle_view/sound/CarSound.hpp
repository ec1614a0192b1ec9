#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/sound/KitEngineSound.hpp"
#include "vehicle_view/sound/LayeredEngineSound.hpp"

namespace vehicle_view {

/// Engine, brakes and wind of the car on whose object it is. QVC_Main calls it in each frame and says which engine
/// sound runs: the layered players below the car, or the kit's own.
class CarSound : public Component, public VehicleEngineSound {
 public:
  FIELDS(CarSound)

  LayeredEngineSound* exterior = nullptr;
  LayeredEngineSound* interior = nullptr;
  KitEngineSound kitSound;

  /// Takes a preset from the settings that all cars share, by its place in the list.
  void LoadEngineSound(size_t preset);
  void SaveEngineSound(size_t preset);  ///< for tuning screens: until the program ends
  void Load_audioClip_gearShifting(size_t set);

  void Wake() override;

  bool HasLayeredPlayers() const override { return exterior && interior; }
  void RunLayeredEngineSound() override;
  void RunQVCEngineSounds() override;
  void DestroyReverseEngineSound() override { kitSound.DestroyReverse(); }
  void DestroyMaximumEngineSound() override { kitSound.DestroyMaximum(); }
  void DestroyAllEngineSounds() override;
  void PlayBrakeSound(float level) override;
  void PlayWindSound(float level) override;

 private:
  void SetPlayers(bool useExterior, bool useInterior);
  /// Keeps a loop while it is loud enough to be heard.
  void Keep(std::unique_ptr<VehicleVoice>& voice, bool isOn, const std::string& clip, const std::string& group,
            float volume, float least, float pitch);

  QVC_Main* car_ = nullptr;
  std::vector<Asset<SoundClip>> ready_;  ///< all that the car may need, or the first squeal would stop the game
  std::unique_ptr<VehicleVoice> brakes_, wind_;
};

}  // namespace vehicle_view
