#include "vehicle_view/sound/KitEngineSound.hpp"

namespace vehicle_view {

namespace {

constexpr float kReverseStartRevs = 0.2f;  // normalised rpm from which the reverse gear whines
constexpr float kReverseGain = 1.5f;
constexpr float kIdleGain = 0.5f;
constexpr float kFadeSteps = 5;  // time constant of the band fades, in steps of 0.02 s
// A fading band snaps to silence below the first level, and to full volume above the second.
constexpr float kSnapOff = 0.2f;
constexpr float kSnapOn = 0.9f;

float EaseOut(float x) {
  return 1 - Square(1 - x);
}

}  // namespace

void KitEngineSound::Run(QVC_Main& car) {
  const QVC_EngineSound& preset = car.qvcVS.qvc_engineSound;
  float throttle = Clamp01(std::abs(car.throttleInput));
  float revs = car.engineRPMNormalized;
  if (preset.rpmOscillation) {
    const float minimum = car.qvcVS.minimumRPM;
    const float maximum = car.qvcVS.maximumRPM;
    const float rpmAboveIdle = (car.engineRPM - minimum) / (minimum + maximum);
    const float weight = Square(throttle * (1 - std::max(rpmAboveIdle, 0.0f)));
    revs += preset.rpmOscillationAmplitude * (std::sin(alphaSoundOscilation_) + 1) * std::min(weight, 1.0f);
    alphaSoundOscilation_ = engine::Repeat(
        alphaSoundOscilation_ + car.GetWorld().Delta() * preset.rpmOscillationFrequency, 2 * engine::kPi);
  }
  int gear = car.currentGear;
  if (activeEngineSoundTest && car.qvcVS.maximumRPM > 0) {
    revs = engineRPMTest / car.qvcVS.maximumRPM;
    throttle = Clamp01(throttleInputTest);
    gear = currentGearTest;
    car.throttleInput = 0;
    car.currentGear = 0;
    car.engineRPM = car.qvcVS.minimumRPM;
    car.engineRPMNormalized = car.qvcVS.minimumRPM / car.qvcVS.maximumRPM;
  }
  audEngineRPMNormalized = revs;
  if (!car.engineRunning) return;
  if (style_ != preset.engineSoundStyle) DestroyAll();
  style_ = preset.engineSoundStyle;

  const float masterVolume = preset.engineSoundVolume * (0.1f + 0.9f * Clamp01(100 * revs));
  const float pitch = (1 - revs) * preset.pitchEngineMainMin + revs * preset.pitchEngineMainMax;
  if (gear < 0) {
    const float rpmAboveIdle = std::max(car.engineRPMNormalized - kReverseStartRevs, 0.0f);
    Play(car, kReverse, preset.audioClip_Engine_reverse,
         rpmAboveIdle > 0 ? rpmAboveIdle * preset.engineSoundVolume * preset.volumeEngineReverse * kReverseGain / revs
                          : 0,
         pitch * preset.pitchEngineReverse);
  }
  FadeBands(car, revs, gear);
  PlayBands(car, throttle, masterVolume, pitch);
}

void KitEngineSound::PlayBands(QVC_Main& car, float throttle, float masterVolume, float pitch) {
  const float on = EaseOut(throttle);
  const float off = 1 - Square(throttle);
  const float low = EaseOut(lowFadeVolume);
  const float medium = EaseOut(medFadeVolume);
  const float high = EaseOut(highFadeVolume);
  const float top = EaseOut(maxFadeVolume);
  struct Band {
    Layer layer;
    EngineAudioOptions from;  ///< the fewest channels that have it
    const std::string& clip;
    float weight;
    float volume;
    float pitch;
  };
  using enum EngineAudioOptions;
  const QVC_EngineSound& p = car.qvcVS.qvc_engineSound;
  for (const Band& band : std::initializer_list<Band>{
           {kIdle, One_Channel, p.audioClip_Engine_idle, EaseOut(idleFadeVolume), p.volumeEngineIdle * kIdleGain,
            p.pitchEngineIdle},
           {kLowOn, One_Channel, p.audioClip_Engine_lowOn, on * low, p.volumeEngineLowOn, p.pitchEngineLow},
           {kLowOff, One_Channel, p.audioClip_Engine_lowOff, off * low, p.volumeEngineLowOff, p.pitchEngineLow},
           {kMediumOn, Three_Channel, p.audioClip_Engine_mediumOn, on * medium, p.volumeEngineMediumOn,
            p.pitchEngineMedium},
           {kMediumOff, Three_Channel, p.audioClip_Engine_mediumOff, off * medium, p.volumeEngineMediumOff,
            p.pitchEngineMedium},
           {kHighOn, Two_Channel, p.audioClip_Engine_highOn, on * high, p.volumeEngineHighOn, p.pitchEngineHigh},
           {kHighOff, Two_Channel, p.audioClip_Engine_highOff, off * (high + top), p.volumeEngineHighOff,
            p.pitchEngineHigh},
           {kMaximum, One_Channel, p.audioClip_Engine_maximum, on * top, p.volumeEngineMaximumRPM,
            p.pitchEngineMaximumRPM}})
    if (band.from <= p.engineSoundStyle)
      Play(car, band.layer, band.clip, band.weight * masterVolume * band.volume, pitch * band.pitch);
}

/// Crossfades the rpm bands by rpm and clutch.
void KitEngineSound::FadeBands(const QVC_Main& car, float revs, int gear) {
  const QVC_EngineSound& preset = car.qvcVS.qvc_engineSound;
  const float rate = car.time_dt / kFadeSteps;
  const float clutch = car.clutchLiftsStatus;
  if (gear != 0) {
    Ease(idleFadeVolume, clutch, rate);
    if (idleFadeVolume < kSnapOff) idleFadeVolume = 0;
    Ease(lowFadeVolume, 1 - clutch, rate);
  } else {
    Ease(idleFadeVolume, 1.0f, rate);
    Ease(lowFadeVolume, 0.0f, rate);
    if (lowFadeVolume < kSnapOff) lowFadeVolume = 0;
  }
  if (idleFadeVolume > kSnapOn) idleFadeVolume = 1;

  struct Fade {
    float start;
    float end;
    float Up(float at) const { return engine::InverseLerp(start, end, at); }
    float Down(float at) const { return engine::InverseLerp(end, start, at); }
  };
  const auto fade = [](float end, float range) { return Fade{end - range, end}; };
  const Fade low = fade(preset.lowFadeVolumeEnd, preset.lowFadeRange);
  const Fade medium = fade(preset.medFadeVolumeEnd, preset.medFadeRange);
  const Fade high = fade(preset.highFadeVolumeEnd, preset.highFadeRange);
  const float maxStart = preset.maxFadeVolumeEnd - preset.maxFadeRange;

  if (revs > low.start)
    lowFadeVolume = low.Down(revs);
  else if (idleFadeVolume <= 0)
    lowFadeVolume = 1;
  else
    Ease(lowFadeVolume, 1.0f, rate);
  const bool three = preset.engineSoundStyle == EngineAudioOptions::Three_Channel;
  const Fade& before = three ? medium : low;  // the band below the high one
  medFadeVolume = revs > medium.start ? medium.Down(revs) : low.Up(revs);
  highFadeVolume = revs > high.start ? high.Down(revs) : before.Up(revs);
  const Fade& last = preset.engineSoundStyle == EngineAudioOptions::One_Channel ? low : high;
  maxFadeVolume = revs > maxStart ? 1 : last.Up(revs);
}

/// Starts, updates or stops a layer's loop, depending on its volume.
void KitEngineSound::Play(QVC_Main& car, Layer layer, const std::string& clip, float volume, float pitch) {
  std::unique_ptr<VehicleVoice>& voice = voices_[layer];
  if (volume <= 0) {
    voice = nullptr;
    return;
  }
  const VehicleVoice* leader = nullptr;
  for (const auto& other : voices_)
    if (other && other != voice) leader = other.get();
  const QVC_EngineSound& preset = car.qvcVS.qvc_engineSound;
  car.AddAudioSource(voice, clip, car.kit->resources->audioMixerGroupEngine, true, *car.goAudioContainer,
                     layer == kLowOff ? preset.priority : 128, leader);
  if (!voice) return;
  voice->SetVolume(volume);
  voice->SetPitch(pitch);
}

}  // namespace vehicle_view
