#pragma once
#include "vehicle_view/sound/EngineBand.hpp"
#include "vehicle_view/sound/EngineLayers.hpp"

namespace vehicle_view {

enum class SoundLevels { Three, Seven };
constexpr auto NamesOf(SoundLevels) {
  return std::to_array<const char*>({"Three", "Seven"});
}
enum class GasPedalValue { Simulated, NotSimulated };
constexpr auto NamesOf(GasPedalValue) {
  return std::to_array<const char*>({"Simulated", "NotSimulated"});
}
enum class OffLoadType { Prerecorded, Simulated };
constexpr auto NamesOf(OffLoadType) {
  return std::to_array<const char*>({"Prerecorded", "Simulated"});
}
enum class EngineShake { Off, Random, AllwaysOn };
constexpr auto NamesOf(EngineShake) {
  return std::to_array<const char*>({"Off", "Random", "AllwaysOn"});
}
enum class ShakeValue { Fix, Random };
constexpr auto NamesOf(ShakeValue) {
  return std::to_array<const char*>({"Fix", "Random"});
}

/// An engine sound crossfaded from looped recordings by rpm and load. A car has an exterior and an interior one;
/// CarSound enables the right one and feeds it the engine's state.
class LayeredEngineSound : public Component {
 public:
  static constexpr float kOverRevs = 1000;  ///< rpm from the car's highest revs to `maxRPMLimit`

  FIELDS(LayeredEngineSound)
  FIELD(
      std::string,
      layers);  ///< path of an EngineLayers, which sets curves and pitch for each car; without it they stay as authored
  FIELD(bool, isInterior);
  FIELD(bool, isOpponent);  ///< not the player's car

  // ---- engine state, written every frame ----
  FIELD(float, engineCurrentRPM);
  FIELD(float, maxRPMLimit, 7000);
  FIELD(float, gasPedalPressing);  ///< 0 to 1
  FIELD(float, engineLoad, 1);     ///< 0 to 1; follows the pedal unless it isn't simulated
  FIELD(bool, isReversing);
  FIELD(float, carCurrentSpeed, 1);  ///< km/h
  FIELD(float, carMaxSpeed, 250);
  FIELD(float, masterVolume, 1);  ///< applied squared

  // ---- engine ----
  FIELD(SoundLevels, soundLevels, SoundLevels::Three);  ///< bands beside idle: low, med, very_high; or all
  FIELD(EngineBand, idle);
  FIELD(EngineBand, idle_low);
  FIELD(EngineBand, low);
  FIELD(EngineBand, low_med);
  FIELD(EngineBand, med);
  FIELD(EngineBand, med_high);
  FIELD(EngineBand, high);
  FIELD(EngineBand, very_high);
  FIELD(EngineBand, maxRPM);  ///< the limiter, over all others
  FIELD(bool, useRPMLimit, true);
  FIELD(float, revLimiterTweaker, 3);                         ///< divides all other bands while the limiter sounds
  FIELD(OffLoadType, offLoadType, OffLoadType::Prerecorded);  ///< simulated: recordings under load serve for both
  FIELD(engine::Curve, onLoadVolumeByRPM, {{0, 0.6f, 0, 0.667f}, {0.6f, 1, 0.667f, 0}});
  FIELD(engine::Curve, offLoadVolumeByRPM, {{0, 0.4f, 0, 1}, {0.6f, 1, 1, 0}});
  FIELD(float, pitchMultiplier, 1);
  FIELD(bool, idlePitchMultiplier, true);
  FIELD(GasPedalValue, gasPedalValueSetting, GasPedalValue::Simulated);
  FIELD(float, gasPedalSimSpeed, 5.5f);  ///< 1/s
  FIELD(bool, enableAggressivness);
  FIELD(EngineBand, aggressivness);  ///< one more band, with a volume of its own
  FIELD(float, aggressivnessMaster, 1);
  FIELD(float, revLimiterAggressTweaker, 2);

  // ---- shake: tremolo on the load ----
  FIELD(EngineShake, engineShakeSetting, EngineShake::Off);
  FIELD(ShakeValue, shakeRateSetting, ShakeValue::Fix);
  FIELD(ShakeValue, shakeLengthSetting, ShakeValue::Fix);
  FIELD(float, shakeRate, 50);             ///< radians a second
  FIELD(float, shakeVolumeChange, 0.35f);  ///< 0 to 1
  FIELD(float, shakeLength, 1);            ///< s
  FIELD(float, randomChance, 0.5f);        ///< probability per second
  FIELD(float, shakeCarMinSpeed);
  FIELD(float, shakeCarMinRPM);

  // ---- reverse gear, wind and valves ----
  FIELD(bool, enableReverseGear, true);
  FIELD(EngineBand, reversing);  ///< curves by the fraction of 55 km/h
  FIELD(bool, enableReverseBeep);
  FIELD(std::string, reversingBeepClip);
  FIELD(float, reverseBeepMaster, 1);
  FIELD(bool, windNoiseEnabled);
  FIELD(EngineBand, windNoise);  ///< curves by the fraction of the car's highest speed
  FIELD(float, windMasterVolume, 1);
  FIELD(float, windMinDistance, 1);
  FIELD(float, windMaxDistance, 300);
  FIELD(Ref<Object>, windPosition);
  FIELD(std::string, windMixer);
  FIELD(bool, enableValves);
  FIELD(std::vector<std::string>, valveClips);
  FIELD(float, allValvesVolume, 0.25f);
  FIELD(engine::Curve, valvesRPMVolume);
  FIELD(float, valveSpeed, 0.0015f);
  FIELD(float, valvesPitch, 1);
  FIELD(float, valvesMinDistance, 1);
  FIELD(float, valvesMaxDistance, 50);
  FIELD(Ref<Object>, valvePosition);

  // ---- mixing ----
  FIELD(std::string, audioMixer);  ///< group of the player's car
  FIELD(std::string, opponentAudioMixer);
  FIELD(Ref<Object>, audioSources);  ///< emitter position; defaults to its own object
  FIELD(float, dopplerLevel, 1);     ///< of opponents; the player moves with the own car
  FIELD(float, minDistance, 2);      ///< m, of opponents; the player's car has 4
  FIELD(float, maxDistance, 250);
  FIELD(bool, optimiseAudioSources);       ///< stops layers below optimisationLevel or beyond maxDistance
  FIELD(float, optimisationLevel, 0.01f);  ///< volume
  FIELD(bool, dynamicAudioMixer, true);    ///< the player's engine loses treble at low revs and with the distance
  FIELD(float, highFreqMin, 0.9f);         ///< lowest cutoff, as a fraction of 10 kHz
  FIELD(engine::ReverbPreset, reverbZoneSetting, engine::ReverbPreset::None);

  void DestroyAll();
  /// Replaces the car's other sound within this frame, at the same load and in phase, and disables it.
  void TakeOverFrom(LayeredEngineSound& other);

  void Wake() override;
  void Enable() override;
  void Frame() override;
  void AfterFrame() override;
  void Disable() override;

  // The game doesn't use this yet.
  float ClipsValue() const { return clipsValue_; }  ///< revs as a fraction of maxRPMLimit

 private:
  using Layer = std::unique_ptr<VehicleVoice>;
  enum LayerIndex {
    kIdle,
    kBands,  ///< two each, under load and not
    kAggressivness = kBands + 2 * 7,
    kMaxRPM = kAggressivness + 2,
    kReversing,
    kBeep,
    kWind,
    kValve,
    kLayerCount
  };
  struct Level {
    float volume;
    float pitch;
  };
  struct Emitter {
    Object* at;
    const std::string& group;
    float near;
    float far;
  };

  void FollowEngine();
  float Shake();
  void PlayBand(const EngineBand& band, int layerIndex, float master, float ducking);
  void PlayReverse(float master);
  void PlayWind();
  void PlayValves();
  /// Starts, updates or stops a loop. `inStep` phase-locks it to the other engine layers.
  void Play(Layer& layer, const std::string& clip, Level level, const Emitter& emitter, bool inStep);
  void PlayEngine(int layerIndex, const std::string& clip, Level level);
  void SetReverb(engine::ReverbPreset preset);
  Object& Container() const { return audioSources ? *audioSources : GetObject(); }
  const std::string& Group() const { return isOpponent ? opponentAudioMixer : audioMixer; }
  float MinDistance() const { return isOpponent ? minDistance : 4; }
  float ListenerDistance() const;  ///< m

  const VehicleVoice* phaseReference_ = nullptr;  ///< during TakeOverFrom
  Asset<EngineLayers> table_;                     ///< behind `layers`
  std::array<Layer, kLayerCount> layers_;
  float masterVolume_ = 0;  ///< grows to masterVolume when it is switched on
  float steadyLoad_ = 1;    ///< without shake
  float clipsValue_ = 0;
  float tunedFor_ = 0;
  float treble_ = 1;
  float shakeLeft_ = 0;   ///< s
  float shakePhase_ = 0;  ///< radians
  float shakeSpeed_ = 0;  ///< radians/s
  float valveTimer_ = 0;  ///< s
  bool isAudible_ = true;
  bool soundsAsOpponent_ = false;
  engine::ReverbPreset reverbZoneControll_ = engine::ReverbPreset::None;
};

}  // namespace vehicle_view
