#include "vehicle_view/sound/LayeredEngineSound.hpp"

namespace vehicle_view {

using engine::ReverbPreset;
using engine::ReverbZone;

namespace {

const std::string kNoClip;
constexpr float kReverseSpeed = 55;         // km/h at which the whine is complete
constexpr float kFadeInStep = 0.3f;         // of the master volume, per frame
constexpr float kLimiterThreshold = 0.95f;  // of the limiter's full volume; from there it ducks the other layers
constexpr float kMinTrebleChange = 0.02f;

/// The first three are all that a car with three sound levels has.
constexpr EngineBand LayeredEngineSound::*kBandOrder[] = {&LayeredEngineSound::low,       &LayeredEngineSound::med,
                                                          &LayeredEngineSound::very_high, &LayeredEngineSound::idle_low,
                                                          &LayeredEngineSound::low_med,   &LayeredEngineSound::med_high,
                                                          &LayeredEngineSound::high};

}  // namespace

void LayeredEngineSound::Wake() {
  if (!layers.empty() && GetWorld().FindService<VehicleSounds>())
    table_ = GetWorld().Get<Resources>().Load<EngineLayers>(layers);
}

void LayeredEngineSound::Enable() {
  masterVolume_ = 0;
  tunedFor_ = 0;
}

void LayeredEngineSound::Disable() {
  DestroyAll();
}

void LayeredEngineSound::DestroyAll() {
  layers_ = {};
  SetReverb(ReverbPreset::None);
  auto* sound = GetWorld().FindService<engine::Sound>();
  if (sound && treble_ < 1) sound->GetMixer().SetLowPass(sound->GetMixer().Group(audioMixer), engine::kNoLowPass);
  treble_ = 1;
}

void LayeredEngineSound::TakeOverFrom(LayeredEngineSound& other) {
  steadyLoad_ = other.steadyLoad_;
  masterVolume_ = other.masterVolume_;
  for (int i = 0; i < kReversing && !phaseReference_; ++i) phaseReference_ = other.layers_[i].get();
  Frame();
  phaseReference_ = nullptr;
  other.SetEnabled(false);
}

// ---- each frame ----

void LayeredEngineSound::Frame() {
  if (GetWorld().timeScale == 0) return;
  if (table_ && tunedFor_ != maxRPMLimit) {
    table_->Tune(*this);
    tunedFor_ = maxRPMLimit;
  }
  if (soundsAsOpponent_ != isOpponent) DestroyAll();  // the voices restart in the other mixer group
  soundsAsOpponent_ = isOpponent;
  FollowEngine();

  const float master = masterVolume * masterVolume_;
  const float open = onLoadVolumeByRPM.Evaluate(clipsValue_);
  const VehicleVoice* limiter = layers_[kMaxRPM].get();
  const bool isLimited = limiter && limiter->volume >= kLimiterThreshold * master * open;
  const float ducking = isLimited ? 1 / revLimiterTweaker : 1;

  const float closed = offLoadVolumeByRPM.Evaluate(clipsValue_);
  PlayEngine(kIdle, idle.onClip,
             {master * idle.volCurve.Evaluate(clipsValue_) * Lerp(closed, open, engineLoad) * ducking,
              idle.pitchCurve.Evaluate(clipsValue_) * (idlePitchMultiplier ? pitchMultiplier : 1)});
  const size_t used = soundLevels == SoundLevels::Seven ? std::size(kBandOrder) : 3;
  for (size_t i = 0; i < std::size(kBandOrder); ++i)
    PlayBand(this->*kBandOrder[i], kBands + 2 * static_cast<int>(i), i < used ? master : 0, ducking);
  PlayBand(aggressivness, kAggressivness, enableAggressivness ? master * aggressivnessMaster : 0,
           isLimited ? 1 / revLimiterAggressTweaker : 1);
  const EngineBand& top = soundLevels == SoundLevels::Seven ? very_high : high;
  PlayEngine(kMaxRPM, useRPMLimit ? maxRPM.onClip : kNoClip,
             {master * maxRPM.volCurve.Evaluate(clipsValue_) * open * engineLoad,
              top.pitchCurve.Evaluate(clipsValue_) * pitchMultiplier});
  PlayReverse(master);
  PlayWind();
  PlayValves();
  masterVolume_ = std::min(masterVolume_ + kFadeInStep, masterVolume);
}

void LayeredEngineSound::FollowEngine() {
  clipsValue_ = maxRPMLimit > 0 ? engineCurrentRPM / maxRPMLimit : 0;
  if (gasPedalValueSetting == GasPedalValue::NotSimulated) return;
  Ease(steadyLoad_, gasPedalPressing, gasPedalSimSpeed * GetWorld().Delta());
  engineLoad = steadyLoad_ * (1 - Shake());
}

/// Tremolo on the engine load: returns the fraction to subtract.
float LayeredEngineSound::Shake() {
  const bool canShake = engineShakeSetting != EngineShake::Off && carCurrentSpeed >= shakeCarMinSpeed &&
                        engineCurrentRPM >= shakeCarMinRPM;
  if (!canShake) {
    shakeLeft_ = 0;
    return 0;
  }
  engine::Random& random = GetWorld().random;
  const float seconds = GetWorld().Delta();
  shakeLeft_ = std::max(shakeLeft_ - seconds, 0.0f);
  if (shakeLeft_ <= 0) {
    if (engineShakeSetting == EngineShake::Random && random.Unit() >= randomChance * seconds) return 0;
    shakeLeft_ = shakeLength * (shakeLengthSetting == ShakeValue::Random ? random.Range(0.5f, 1.5f) : 1);
    shakeSpeed_ = shakeRate * (shakeRateSetting == ShakeValue::Random ? random.Range(0.5f, 1.5f) : 1);
  }
  shakePhase_ = engine::Repeat(shakePhase_ + shakeSpeed_ * seconds, 2 * engine::kPi);
  return shakeVolumeChange * (0.5f - 0.5f * std::cos(shakePhase_));
}

void LayeredEngineSound::PlayBand(const EngineBand& band, int layerIndex, float master, float ducking) {
  const bool prerecorded = offLoadType == OffLoadType::Prerecorded;
  const float volume = master > 0 ? master * band.volCurve.Evaluate(clipsValue_) * ducking : 0;
  if (volume == 0 && optimiseAudioSources && optimisationLevel > 0) {  // most bands, most of the time
    layers_[layerIndex] = nullptr;
    layers_[layerIndex + 1] = nullptr;
    return;
  }
  const float open = onLoadVolumeByRPM.Evaluate(clipsValue_);
  const float closed = offLoadVolumeByRPM.Evaluate(clipsValue_);
  const float pitch = band.pitchCurve.Evaluate(clipsValue_) * pitchMultiplier;
  PlayEngine(layerIndex, band.onClip,
             {volume * (prerecorded ? open * engineLoad : Lerp(closed, open, engineLoad)), pitch});
  PlayEngine(layerIndex + 1, prerecorded ? band.offClip : kNoClip, {volume * closed * (1 - engineLoad), pitch});
}

void LayeredEngineSound::PlayReverse(float master) {
  const float speed = carCurrentSpeed / kReverseSpeed;
  const Emitter emitter{&Container(), Group(), MinDistance(), maxDistance};
  Play(layers_[kReversing], enableReverseGear && isReversing ? reversing.onClip : kNoClip,
       {master * reversing.volCurve.Evaluate(speed), reversing.pitchCurve.Evaluate(speed)}, emitter, false);
  Play(layers_[kBeep], enableReverseBeep && isReversing ? reversingBeepClip : kNoClip, {reverseBeepMaster, 1}, emitter,
       false);
}

void LayeredEngineSound::PlayWind() {
  const float speed = carMaxSpeed > 0 ? carCurrentSpeed / carMaxSpeed : 0;
  Play(layers_[kWind], windNoiseEnabled ? windNoise.onClip : kNoClip,
       {windMasterVolume * windNoise.volCurve.Evaluate(speed), windNoise.pitchCurve.Evaluate(speed)},
       {windPosition ? windPosition.Get() : &Container(), windMixer.empty() ? Group() : windMixer, windMinDistance,
        windMaxDistance},
       false);
}

void LayeredEngineSound::PlayValves() {
  auto* sounds = GetWorld().FindService<VehicleSounds>();
  if (!enableValves || valveClips.empty() || engineCurrentRPM <= 0 || !sounds) return;
  valveTimer_ -= GetWorld().Delta();
  if (valveTimer_ > 0) return;
  valveTimer_ = 0.1f / (engineCurrentRPM * valveSpeed) + 0.001f;
  const auto clip = static_cast<size_t>(GetWorld().random.Unit() * static_cast<float>(valveClips.size()));
  VoiceRequest request;
  request.clip = valveClips[std::min(clip, valveClips.size() - 1)];
  request.group = Group();
  request.minRolloffDistance = valvesMinDistance;
  request.maxRolloffDistance = valvesMaxDistance;
  Layer& voice = layers_[kValve];
  voice = sounds->Play(request, valvePosition ? *valvePosition : Container());
  if (!voice) return;
  voice->SetVolume(allValvesVolume * valvesRPMVolume.Evaluate(clipsValue_));
  voice->SetPitch(valvesPitch);
}

void LayeredEngineSound::PlayEngine(int layerIndex, const std::string& clip, Level level) {
  Play(layers_[layerIndex], clip, level, {&Container(), Group(), MinDistance(), maxDistance}, true);
}

void LayeredEngineSound::Play(Layer& layer, const std::string& clip, Level level, const Emitter& emitter, bool inStep) {
  auto* sounds = GetWorld().FindService<VehicleSounds>();
  const bool isNeeded = !optimiseAudioSources || (isAudible_ && level.volume >= optimisationLevel);
  if (!sounds || clip.empty() || !isNeeded) {
    layer = nullptr;
    return;
  }
  if (!layer || layer->clip != clip) {
    VoiceRequest request;
    request.clip = clip;
    request.group = emitter.group;
    request.loop = true;
    request.minRolloffDistance = emitter.near;
    request.maxRolloffDistance = emitter.far;
    request.doppler = isOpponent ? dopplerLevel : 0;
    request.start = GetWorld().random.Unit();  // a random offset keeps identical cars from phasing
    if (inStep) request.inStepWith = phaseReference_;
    if (inStep)
      for (int i = 0; i < kReversing && !request.inStepWith; ++i)
        if (&layers_[i] != &layer) request.inStepWith = layers_[i].get();
    layer = sounds->Play(request, *emitter.at);
    if (!layer) return;
  }
  layer->SetVolume(level.volume);
  layer->SetPitch(level.pitch);
}

// ---- after each frame ----

float LayeredEngineSound::ListenerDistance() const {
  const auto* sound = GetWorld().FindService<engine::Sound>();
  const engine::AudioListener* listener = sound ? sound->Listener() : nullptr;
  return listener ? Distance(listener->GetObject().Position(), Container().Position()) : 0;
}

void LayeredEngineSound::SetReverb(ReverbPreset preset) {
  reverbZoneControll_ = preset;
  auto* zone = Container().Get<ReverbZone>();
  if (!zone && preset == ReverbPreset::None) return;
  if (!zone) zone = &Container().Add<ReverbZone>();
  zone->preset = preset;
  zone->SetEnabled(preset != ReverbPreset::None);
}

void LayeredEngineSound::AfterFrame() {
  const float distance = ListenerDistance();
  isAudible_ = distance < maxDistance;
  if (reverbZoneSetting != reverbZoneControll_) SetReverb(reverbZoneSetting);
  auto* sound = GetWorld().FindService<engine::Sound>();
  if (!sound || isInterior || isOpponent) return;
  const float treble = dynamicAudioMixer ? Lerp(highFreqMin, 1.0f, clipsValue_) *
                                               Lerp(1.0f, highFreqMin, distance / std::max(maxDistance, 1.0f))
                                         : 1;
  if (treble == treble_ || (treble < 1 && std::abs(treble - treble_) < kMinTrebleChange)) return;
  treble_ = treble;
  sound->GetMixer().SetLowPass(sound->GetMixer().Group(audioMixer), engine::kNoLowPass * treble_);
}

}  // namespace vehicle_view
