/*
 * Wraps an OpenAL Soft device and its context, for live output or for rendering into memory.
 * Changes made between Begin and End take effect together: Begin defers updates, frees the buffers
 * of dead clips and advances the reverb cross-fade, and End applies the batch and logs an error.
 * Two reverb slots take turns, one fading in while the other fades out, and a third slot passes
 * sound through unchanged for muffling. Calls go to the context current on the calling thread,
 * which Begin and MakeCurrent set.
 */
#define AL_ALEXT_PROTOTYPES
#include "engine/audio/AudioDevice.hpp"

#include <AL/alext.h>
#include <AL/efx-presets.h>
#include <AL/efx.h>

#include "engine/core/Log.hpp"
#include "engine/math/Numbers.hpp"

namespace engine {

namespace {

constexpr float kReverbFade = 0.5f;  ///< seconds, cross-fade between presets

/// In the order of ReverbPreset, without None.
const EFXEAXREVERBPROPERTIES kReverbPresets[] = {
    EFX_REVERB_PRESET_PLAIN,      EFX_REVERB_PRESET_FOREST,         EFX_REVERB_PRESET_MOUNTAINS,
    EFX_REVERB_PRESET_CITY,       EFX_REVERB_PRESET_ALLEY,          EFX_REVERB_PRESET_DRIVING_FULLGRANDSTAND,
    EFX_REVERB_PRESET_PARKINGLOT, EFX_REVERB_PRESET_CITY_UNDERPASS, EFX_REVERB_PRESET_DRIVING_TUNNEL,
    EFX_REVERB_PRESET_HANGAR};
// The enum has one name more than the table, for None. A preset added to only one of them stops
// the build.
static_assert(std::size(kReverbPresets) + 1 == NamesOf(ReverbPreset{}).size());

// The type comes first, because an effect accepts the reverb properties only once it is a reverb.
void LoadReverbPreset(ALuint effect, const EFXEAXREVERBPROPERTIES& from) {
  alEffecti(effect, AL_EFFECT_TYPE, AL_EFFECT_EAXREVERB);
  const std::pair<ALenum, float> values[] = {
      {AL_EAXREVERB_DENSITY, from.flDensity},
      {AL_EAXREVERB_DIFFUSION, from.flDiffusion},
      {AL_EAXREVERB_GAIN, from.flGain},
      {AL_EAXREVERB_GAINHF, from.flGainHF},
      {AL_EAXREVERB_GAINLF, from.flGainLF},
      {AL_EAXREVERB_DECAY_TIME, from.flDecayTime},
      {AL_EAXREVERB_DECAY_HFRATIO, from.flDecayHFRatio},
      {AL_EAXREVERB_DECAY_LFRATIO, from.flDecayLFRatio},
      {AL_EAXREVERB_REFLECTIONS_GAIN, from.flReflectionsGain},
      {AL_EAXREVERB_REFLECTIONS_DELAY, from.flReflectionsDelay},
      {AL_EAXREVERB_LATE_REVERB_GAIN, from.flLateReverbGain},
      {AL_EAXREVERB_LATE_REVERB_DELAY, from.flLateReverbDelay},
      {AL_EAXREVERB_ECHO_TIME, from.flEchoTime},
      {AL_EAXREVERB_ECHO_DEPTH, from.flEchoDepth},
      {AL_EAXREVERB_HFREFERENCE, from.flHFReference},
      {AL_EAXREVERB_LFREFERENCE, from.flLFReference},
  };
  for (const auto& [name, value] : values) alEffectf(effect, name, value);
}

}  // namespace

std::unique_ptr<AudioDevice> AudioDevice::Open(bool recording, int rate) {
  ALCdevice* device = recording ? alcLoopbackOpenDeviceSOFT(nullptr) : alcOpenDevice(nullptr);
  if (!device) return nullptr;
  // Pairs of name and value. Each source needs a send for each reverb slot plus one for the
  // muffled slot, so 2 + 1 = 3.
  std::vector<ALCint> attributes = {ALC_MONO_SOURCES,        255,          ALC_STEREO_SOURCES,      8,
                                    ALC_MAX_AUXILIARY_SENDS, kReverbs + 1, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE};
  // A loopback device has no hardware format to adopt, so it must be told one. Record relies on
  // stereo floats. HRTF is turned off for recordings.
  if (recording)
    attributes.insert(attributes.end(), {ALC_FREQUENCY, rate, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT,
                                         ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_HRTF_SOFT, ALC_FALSE});
  // OpenAL finds the end of the list by this zero.
  attributes.push_back(0);
  ALCcontext* context = alcCreateContext(device, attributes.data());
  if (!context) {
    alcCloseDevice(device);
    return nullptr;
  }
  return std::unique_ptr<AudioDevice>(new AudioDevice(device, context));
}

AudioDevice::AudioDevice(ALCdevice* device, ALCcontext* context) : device_(device), context_(context) {
  MakeCurrent();
  alDistanceModel(AL_NONE);  // Mixer attenuates: OpenAL's curves never reach silence
  alSpeedOfSound(343.3f);
  alGenAuxiliaryEffectSlots(kReverbs, slots_.data());
  alGenEffects(kReverbs, effects_.data());
  // A new slot has gain 1 by default; this matches the zeros in reverbGains_.
  for (const ALuint slot : slots_) alAuxiliaryEffectSlotf(slot, AL_EFFECTSLOT_GAIN, 0);
  // An equalizer with default settings leaves the sound as it is. The slot copies the effect's
  // settings when it is attached, so the effect can be deleted right away.
  ALuint flat = 0;
  alGenEffects(1, &flat);
  alEffecti(flat, AL_EFFECT_TYPE, AL_EFFECT_EQUALIZER);
  alGenAuxiliaryEffectSlots(1, &muffledSlot_);
  alAuxiliaryEffectSloti(muffledSlot_, AL_EFFECTSLOT_EFFECT, static_cast<ALint>(flat));
  alDeleteEffects(1, &flat);
}

AudioDevice::~AudioDevice() {
  // A context should not be destroyed while it is current, so this thread lets go of it first.
  alcSetThreadContext(nullptr);
  alcDestroyContext(context_);
  alcCloseDevice(device_);
}

void AudioDevice::MakeCurrent() {
  alcSetThreadContext(context_);
}

bool AudioDevice::IsLost() const {
  // Starts as true so that a failed query doesn't count as a lost device.
  ALCint connected = ALC_TRUE;
  alcGetIntegerv(device_, ALC_CONNECTED, 1, &connected);
  return !connected;
}

void AudioDevice::SetListener(const Vec3& position, const Vec3& velocity, const Vec3& forward, const Vec3& up) {
  alListenerfv(AL_POSITION, ToOpenAl(position).data());
  alListenerfv(AL_VELOCITY, ToOpenAl(velocity).data());
  const auto f = ToOpenAl(forward);
  const auto u = ToOpenAl(up);
  // OpenAL expects the forward vector followed by the up vector. With z negated, the engine's
  // forward (0, 0, 1) becomes (0, 0, -1).
  const float orientation[] = {f[0], f[1], f[2], u[0], u[1], u[2]};
  alListenerfv(AL_ORIENTATION, orientation);
}

void AudioDevice::Begin(float seconds) {
  MakeCurrent();
  alDeferUpdatesSOFT();
  // OpenAL refuses to delete a buffer that a source still uses. A DeviceVoice holds its clip until
  // its source is deleted, so an expired clip has no such source left.
  std::erase_if(buffers_, [](const auto& entry) {
    if (!entry.second.clip.expired()) return false;
    alDeleteBuffers(1, &entry.second.buffer);
    return true;
  });

  // Changing the effect of an audible slot would click, so the silent slot takes over.
  const int other = 1 - current_;
  // If the other slot is still fading out, the change waits for a later Begin. Only the latest
  // wanted preset is kept, so presets requested in between are skipped.
  if (reverb_ != wantedReverb_ && reverbGains_[other] <= 0) {
    reverb_ = wantedReverb_;
    current_ = other;
    if (reverb_ != ReverbPreset::None) LoadReverbPreset(effects_[other], kReverbPresets[static_cast<int>(reverb_) - 1]);
    // The slot holds a copy of the effect's settings, so loading a preset has no audible result
    // until the effect is attached again. For None the old effect is attached, but its gain stays
    // 0.
    alAuxiliaryEffectSloti(slots_[other], AL_EFFECTSLOT_EFFECT, static_cast<ALint>(effects_[other]));
  }
  for (int i = 0; i < kReverbs; ++i) {
    const float wanted = i == current_ && reverb_ != ReverbPreset::None ? 1.0f : 0.0f;
    if (reverbGains_[i] == wanted) continue;
    // A full fade takes kReverbFade seconds: with steps of 0.1 s the gain moves by 0.1 / 0.5 =
    // 0.2, reaching its goal after five calls.
    reverbGains_[i] = MoveTowards(reverbGains_[i], wanted, seconds / kReverbFade);
    alAuxiliaryEffectSlotf(slots_[i], AL_EFFECTSLOT_GAIN, reverbGains_[i]);
  }
}

// One call for all sources makes them start on the same sample, which separate calls would not
// ensure.
void AudioDevice::Start(const std::vector<ALuint>& sources) {
  if (!sources.empty()) alSourcePlayv(static_cast<ALsizei>(sources.size()), sources.data());
}

void AudioDevice::End() {
  alProcessUpdatesSOFT();
  // OpenAL keeps an error until it is queried, so this can report a failure from any earlier call
  // since the last query.
  if (const ALenum error = alGetError(); error != AL_NO_ERROR)
    LogWarning("sound device: " + std::string(alGetString(error)));
}

// Needs a device opened for recording. A frame is one sample per ear, so 480 frames append 960
// floats.
void AudioDevice::Record(int frames, std::vector<float>& to) {
  const size_t before = to.size();
  to.resize(before + 2 * static_cast<size_t>(frames));
  alcRenderSamplesSOFT(device_, &to[before], frames);
}

// The first request for a clip uploads its samples, and later ones reuse the buffer. The map holds
// the clip weakly, so caching doesn't keep it alive.
ALuint AudioDevice::Buffer(const Asset<SoundClip>& clip) {
  const auto [entry, isNew] = buffers_.try_emplace(clip.get());
  if (isNew) {
    entry->second.clip = clip;
    alGenBuffers(1, &entry->second.buffer);
    const std::vector<int16_t>& samples = clip->Samples();
    alBufferData(entry->second.buffer, clip->channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<ALsizei>(samples.size() * sizeof(int16_t)), clip->rate);
    // alBufferData has copied the samples, so the decoded ones are no longer needed for playback.
    clip->ReleaseSamples();
  }
  return entry->second.buffer;
}

}  // namespace engine
