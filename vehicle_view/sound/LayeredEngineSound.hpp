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

/// The sound of one car's engine, blended from recordings by revs and load. A car has two: one heard from outside, one
/// from inside; CarSound keeps the right one enabled and tells it what the engine does.
class LayeredEngineSound : public Component {
 public:
  static constexpr float kOverRevs = 1000;  ///< rpm from the car's highest revs to `maxRPMLimit`

  FIELDS(LayeredEngineSound)
  FIELD(
      std::string,
      layers);  ///< path of an EngineLayers, which sets curves and pitch for each car; without it they stay as authored
  FIELD(bool, isInterior);
  FIELD(bool, isOpponent);  ///< not the player's car

  // ---- what the engine does, written in each frame ----
  FIELD(float, engineCurrentRPM);
  FIELD(float, maxRPMLimit, 7000);
  FIELD(float, gasPedalPressing);  ///< 0 to 1
  FIELD(float, engineLoad, 1);     ///< 0 to 1; follows the pedal unless it isn't simulated
  FIELD(bool, isReversing);
  FIELD(float, carCurrentSpeed, 1);  ///< km/h
  FIELD(float, carMaxSpeed, 250);
  FIELD(float, masterVolume, 1);  ///< heard as its square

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
  FIELD(float, gasPedalSimSpeed, 5.5f);  ///< share of the way to the pedal in a second
  FIELD(bool, enableAggressivness);
  FIELD(EngineBand, aggressivness);  ///< one more band, with a volume of its own
  FIELD(float, aggressivnessMaster, 1);
  FIELD(float, revLimiterAggressTweaker, 2);

  // ---- shake: the load trembles ----
  FIELD(EngineShake, engineShakeSetting, EngineShake::Off);
  FIELD(ShakeValue, shakeRateSetting, ShakeValue::Fix);
  FIELD(ShakeValue, shakeLengthSetting, ShakeValue::Fix);
  FIELD(float, shakeRate, 50);             ///< radians a second
  FIELD(float, shakeVolumeChange, 0.35f);  ///< 0 to 1
  FIELD(float, shakeLength, 1);            ///< s
  FIELD(float, randomChance, 0.5f);        ///< that one begins within a second
  FIELD(float, shakeCarMinSpeed);
  FIELD(float, shakeCarMinRPM);

  // ---- reverse gear, wind and valves ----
  FIELD(bool, enableReverseGear, true);
  FIELD(EngineBand, reversing);  ///< curves by the share of 55 km/h
  FIELD(bool, enableReverseBeep);
  FIELD(std::string, reversingBeepClip);
  FIELD(float, reverseBeepMaster, 1);
  FIELD(bool, windNoiseEnabled);
  FIELD(EngineBand, windNoise);  ///< curves by the share of the car's highest speed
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

  // ---- in the mix ----
  FIELD(std::string, audioMixer);  ///< group of the player's car
  FIELD(std::string, opponentAudioMixer);
  FIELD(Ref<Object>, audioSources);  ///< where it sounds; else at its own object
  FIELD(float, dopplerLevel, 1);     ///< of opponents; the player moves with the own car
  FIELD(float, minDistance, 2);      ///< m, of opponents; the player's car has 4
  FIELD(float, maxDistance, 250);
  FIELD(bool, optimiseAudioSources);       ///< ends layers that are fainter than this, and all beyond maxDistance
  FIELD(float, optimisationLevel, 0.01f);  ///< volume
  FIELD(bool, dynamicAudioMixer, true);    ///< the player's engine loses treble at low revs and with the distance
  FIELD(float, highFreqMin, 0.9f);         ///< what it keeps of it
  FIELD(engine::ReverbPreset, reverbZoneSetting, engine::ReverbPreset::None);

  float ClipsValue() const { return clipsValue_; }  ///< revs as a share of maxRPMLimit
  void DestroyAll();

  void Wake() override;
  void Enable() override;
  void Frame() override;
  void AfterFrame() override;
  void Disable() override;

 private:
  using Layer = std::unique_ptr<VehicleVoice>;
  enum LayerPlace {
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
    float volume, pitch;
  };
  struct Place {
    Object* at;
    const std::string& group;
    float near, far;
  };

  void FollowEngine();
  float Shake();
  void PlayBand(const EngineBand& band, int place, float master, float dimmed);
  void PlayReverse(float master);
  void PlayWind();
  void PlayValves();
  /// Keeps a loop at this level. Those of the engine are in step with each other.
  void Play(Layer& layer, const std::string& clip, Level level, const Place& place, bool inStep);
  void PlayEngine(int place, const std::string& clip, Level level);
  void SetReverb(engine::ReverbPreset preset);
  Object& Container() const { return audioSources ? *audioSources : GetObject(); }
  const std::string& Group() const { return isOpponent ? opponentAudioMixer : audioMixer; }
  float Near() const { return isOpponent ? minDistance : 4; }
  float ListenerDistance() const;  ///< m

  Asset<EngineLayers> table_;  ///< behind `layers`
  std::array<Layer, kLayerCount> layers_;
  float masterVolume_ = 0;  ///< grows to masterVolume when it is switched on
  float steadyLoad_ = 1;    ///< without shake
  float clipsValue_ = 0, tunedFor_ = 0, treble_ = 1;
  float shakeLeft_ = 0, shakePhase_ = 0, shakeTurn_ = 0, untilValve_ = 0;  ///< s, radians, radians a second, s
  bool isAudible_ = true, soundsAsOpponent_ = false;
  engine::ReverbPreset reverbZoneControll_ = engine::ReverbPreset::None;
};

}  // namespace vehicle_view
