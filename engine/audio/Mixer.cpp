/*
 * Plays a list of logical voices through OpenAL sources and keeps time also for voices that have
 * no source. Play, Set, Pause and Stop only change the records in playing_. Update then checks the
 * device, lets Sound create, set and start the sources, and lets Advance move fades and positions
 * and mark what has ended. Sound runs first, so a new voice gets its source at the requested
 * position before time passes. playing_ owns the records and byVoice_ points into them, so both
 * must drop an ended voice in the same Update.
 */
#include "engine/audio/Mixer.hpp"

#include <algorithm>
#include <cmath>

#include "engine/audio/DeviceVoice.hpp"
#include "engine/core/Log.hpp"
#include "engine/math/Numbers.hpp"

namespace engine {

namespace {

constexpr size_t kMaxVoices = 240;  ///< real voices; further ones are virtual
constexpr float kFadeIn = 0.03f;    ///< seconds; avoids a click when starting mid-waveform
constexpr float kFadeOut = 0.05f;
constexpr float kReleaseDelay = 0.08f;  ///< seconds that a faded voice keeps its source, until OpenAL's gain ramp ends
constexpr float kLowPassGlide = 0.15f;  ///< seconds from clear to muffled
constexpr float kMinLowPass = 1600;     ///< Hz
constexpr float kReverbNear = 40;       ///< m; the reverb send fades out beyond, to save CPU
constexpr float kReverbFar = 70;        ///< m
constexpr double kDeviceCheck = 0.5;    ///< seconds
constexpr double kDeviceRetry = 3;      ///< seconds

float DistanceAttenuation(const VoiceState& state, float distance) {
  if (state.rollOff == RollOff::Linear) return 1 - InverseLerp(state.near, state.far, distance);
  // Inverse distance, with a smoothstep to silence over the last third.
  const float end = Clamp01((state.far - distance) / std::max(state.far / 3, 0.001f));
  // With near 6 and far 300, a distance of 24 gives end = 1 and a gain of 6/24 = 0.25. At 250, end
  // is 0.5 and the smoothstep halves 6/250 to 0.012.
  return state.near / std::max({distance, state.near, 0.001f}) * end * end * (3 - 2 * end);
}

// The blend is logarithmic in frequency: 10,000 Hz gives 0, 4,000 gives 0.5 and 1,600 gives 1.
// Cutoffs outside that range are clamped, and the lower bound of 1 keeps zero and negative ones
// out of the division.
float Muffled(float lowPass) {
  return Clamp01(std::log(kNoLowPass / std::max(lowPass, 1.0f)) / std::log(kNoLowPass / kMinLowPass));
}

}  // namespace

struct Mixer::Playing {
  Playing(Voice voice, Asset<SoundClip> sound, const VoiceState& now, double from)
      : id(voice), clip(std::move(sound)), state(now), position(from) {}

  Voice id;
  Asset<SoundClip> clip;
  VoiceState state;
  double position;   ///< seconds into the clip
  // A handle rather than a pointer, because the leader may end first; Find then returns null.
  Voice leader = 0;  ///< the voice to start in phase with
  float fade = 1;    ///< 0 while it can't be heard
  float silent = 0;  ///< seconds since it has faded out
  float muffled = 0;
  bool paused = false;
  bool stopping = false;
  bool ended = false;
  bool audible = true;                  ///< false: virtualised
  std::unique_ptr<DeviceVoice> device;  ///< null without output and while virtualised

  // A voice that isn't wanted keeps its source until Advance has faded it out.
  bool IsWanted() const { return audible && !paused && !stopping; }
};

Mixer::Mixer(Output output) : output_(output) {
  if (output_ == Output::None) return;
  device_ = AudioDevice::Open(output_ == Output::Recording, kRecordingRate);
  if (!device_) LogWarning("there is no sound device: the game is silent");
}

Mixer::~Mixer() {
  // Members are destroyed in reverse order, so the voices in playing_ release their sources before
  // device_ goes. That has to happen in this device's context.
  if (device_) device_->MakeCurrent();
}

Mixer::Playing* Mixer::Find(Voice voice) const {
  const auto found = byVoice_.find(voice);
  return found == byVoice_.end() ? nullptr : found->second;
}

Mixer::Voice Mixer::Play(Asset<SoundClip> clip, const VoiceState& state, float from) {
  if (!clip || clip->frames <= 0) return 0;
  from = std::clamp(from, 0.0f, clip->Length());
  // Handles count up from 1, which leaves 0 free to mean none.
  playing_.push_back(std::make_unique<Playing>(++last_, std::move(clip), state, from));
  byVoice_[last_] = playing_.back().get();
  return last_;
}

Mixer::Voice Mixer::PlayInStep(Asset<SoundClip> clip, const VoiceState& state, Voice leader) {
  const Playing* before = Find(leader);
  // The length has to be read before the clip is moved into Play. A leader at 0.9 s starts a clip
  // of 0.4 s at 0.1 s.
  const float length = clip ? clip->Length() : 0;
  const Voice voice = Play(std::move(clip), state, before && length > 0 ? std::fmod(before->position, length) : 0);
  if (voice && before) playing_.back()->leader = leader;
  return voice;
}

void Mixer::Set(Voice voice, const VoiceState& state) {
  Playing* playing = Find(voice);
  if (!playing) return;
  // The device voice takes its loop flag once, when it is made, so a later change would make the
  // tracked position disagree with the source.
  const bool loop = playing->state.loop;
  playing->state = state;
  playing->state.loop = loop;
}

void Mixer::Pause(Voice voice, bool paused) {
  if (Playing* playing = Find(voice)) playing->paused = paused;
}

void Mixer::Stop(Voice voice) {
  if (Playing* playing = Find(voice)) playing->stopping = true;
}

bool Mixer::IsPlaying(Voice voice) const {
  const Playing* playing = Find(voice);
  return playing && !playing->stopping;
}

float Mixer::Position(Voice voice) const {
  const Playing* playing = Find(voice);
  return playing ? static_cast<float>(playing->position) : 0;
}

int Mixer::Group(std::string_view path) {
  for (size_t i = 0; i < groups_.size(); ++i)
    if (groups_[i].path == path) return static_cast<int>(i);
  const size_t slash = path.rfind('/');
  // The parent is created first and so has the lower index. On a new mixer, "Cars/Engine" makes
  // "Cars" group 1 and itself group 2. The recursion ends at "", which exists from the start as
  // group 0.
  const int parent = Group(slash == std::string_view::npos ? "" : path.substr(0, slash));
  groups_.push_back({std::string(path), parent});
  return static_cast<int>(groups_.size()) - 1;
}

void Mixer::SetVolume(int group, float volume) {
  groups_[group].volume = std::max(volume, 0.0f);
}

float Mixer::Volume(int group) const {
  return groups_[group].volume;
}

void Mixer::SetLowPass(int group, float frequency) {
  groups_[group].lowPass = frequency;
}

void Mixer::SetListener(const Vec3& position, const Vec3& velocity, const Vec3& forward, const Vec3& up) {
  listener_ = {position, velocity, forward, up};
}

void Mixer::SetReverb(ReverbPreset preset) {
  reverb_ = preset;
}

void Mixer::Update(float seconds) {
  if (output_ == Output::Speakers) CheckDevice(seconds);
  if (device_) Sound(seconds);
  for (const auto& playing : playing_) {
    Advance(*playing, seconds);
    if (playing->ended) byVoice_.erase(playing->id);
  }
  std::erase_if(playing_, [](const auto& playing) { return playing->ended; });
}

void Mixer::CheckDevice(float seconds) {
  untilCheck_ -= seconds;
  if (untilCheck_ > 0) return;
  untilCheck_ = kDeviceCheck;
  if (device_ && device_->IsLost()) {
    LogWarning("the sound device is gone");
    device_->MakeCurrent();
    // The voices must go before their device, while its context is current. Their records stay and
    // Advance goes on counting, so Sound can resume them at the right position on a new device.
    for (const auto& playing : playing_) playing->device = nullptr;
    device_ = nullptr;
    lostDevice_ = true;
  }
  // Retry only after a loss: without any device, every attempt floods the log.
  if (device_ || !lostDevice_) return;
  device_ = AudioDevice::Open(false, kRecordingRate);
  if (device_) LogInfo("there is a sound device again");
  untilCheck_ = kDeviceRetry;
}

float Mixer::Gain(const Playing& playing) const {
  const VoiceState& state = playing.state;
  float gain = std::max(state.volume, 0.0f);
  // The walk ends after the master bus, whose parent is -1.
  for (int group = state.group; group >= 0; group = groups_[group].parent) gain *= groups_[group].volume;
  return gain * Lerp(1.0f, DistanceAttenuation(state, Distance(state.position, listener_.position)), state.placed);
}

void Mixer::VirtualizeVoices() {
  if (playing_.size() <= kMaxVoices) {
    for (const auto& playing : playing_) playing->audible = true;
    return;
  }
  // The smallest keys win. Priority decides first and gain only breaks ties: at priority 128, a
  // gain of 0.5 gives 127.5 and beats a gain of 0.1 at 127.9. The cap of 0.99 keeps even a loud
  // voice behind a silent one of priority 127.
  std::vector<std::pair<float, Playing*>> order;
  for (const auto& playing : playing_)
    order.emplace_back(static_cast<float>(playing->state.priority) - std::min(Gain(*playing), 0.99f), playing.get());
  // Only the split matters, not the order within each side. The early return above guarantees that
  // the nth position lies inside the list.
  std::nth_element(order.begin(), order.begin() + kMaxVoices, order.end());
  for (size_t i = 0; i < order.size(); ++i) order[i].second->audible = i < kMaxVoices;
}

void Mixer::Sound(float seconds) {
  device_->SetReverb(reverb_);
  device_->Begin(seconds);
  device_->SetListener(listener_.position, listener_.velocity, listener_.forward, listener_.up);
  VirtualizeVoices();
  std::vector<ALuint> starting;
  std::vector<std::pair<DeviceVoice*, const DeviceVoice*>> followers;
  for (const auto& entry : playing_) {
    Playing& playing = *entry;
    const VoiceState& state = playing.state;
    if (!playing.device && playing.IsWanted()) {
      // When this yields null, the voice goes on without a source and the next Update tries again.
      playing.device = DeviceVoice::Make(*device_, playing.clip, state.loop, playing.position);
      if (playing.position > 0 || state.loop) playing.fade = 0;  // starts mid-waveform
    }
    if (!playing.device) continue;

    float lowPass = state.lowPass;
    for (int group = state.group; group >= 0; group = groups_[group].parent)
      lowPass = std::min(lowPass, groups_[group].lowPass);
    const float muffled = Muffled(lowPass);
    // A new source takes its target at once, as nothing has been heard yet that it could glide
    // from.
    playing.muffled =
        playing.device->IsNew() ? muffled : MoveTowards(playing.muffled, muffled, seconds / kLowPassGlide);

    // Voices that aren't placed count as kReverbFar away, which makes their send 0. A placed one
    // at 55 m gets 0.5.
    const float distance = state.placed > 0 ? Distance(state.position, listener_.position) : kReverbFar;
    // With doppler at 0, the source gets the listener's own velocity, so there is no relative
    // motion to shift the pitch.
    playing.device->Set({.gain = Gain(playing) * playing.fade,
                         .pitch = std::max(state.pitch, 0.01f),
                         .muffled = playing.muffled,
                         .reverb = InverseLerp(kReverbFar, kReverbNear, distance),
                         .placed = state.placed > 0,
                         .position = state.position,
                         .velocity = Lerp(listener_.velocity, state.velocity, state.doppler)});
    playing.device->Refill();
    if (!playing.device->IsNew()) continue;
    starting.push_back(playing.device->Source());
    // A leader that is itself new needs no syncing, because both sources start in the same batch
    // below.
    if (const Playing* leader = Find(playing.leader); leader && leader->device && !leader->device->IsNew())
      followers.emplace_back(playing.device.get(), leader->device.get());
  }
  // The device mixes asynchronously, so read the leaders' offsets as late as possible.
  for (const auto& [follower, leader] : followers) follower->SyncTo(*leader);
  device_->Start(starting);
  device_->End();
  if (output_ != Output::Recording) return;
  // The remainder is carried over, so rounding never adds up. Two updates of 484.8 frames record
  // 484 and then 485, leaving 0.6.
  fractionalFrames_ += static_cast<double>(seconds) * kRecordingRate;
  const int frames = static_cast<int>(fractionalFrames_);
  fractionalFrames_ -= frames;
  device_->Record(frames, recording_);
}

void Mixer::Advance(Playing& playing, float seconds) {
  const bool wanted = playing.IsWanted();
  playing.fade = MoveTowards(playing.fade, wanted ? 1.0f : 0.0f, seconds / (wanted ? kFadeIn : kFadeOut));
  // Counts only once the fade has reached 0. With updates of 0.03 s, a full fade takes two, and
  // the source is released in the fourth, when silent reaches 0.09.
  playing.silent = playing.fade > 0 || wanted ? 0 : playing.silent + seconds;
  // Pausing and virtualising cost a voice only its source; stopping ends it.
  if (!wanted && (playing.silent > kReleaseDelay || !playing.device)) {
    if (playing.stopping) playing.ended = true;
    playing.device = nullptr;
  }
  // A paused voice still moves on while its source fades out, since that source is still playing.
  // It stands still once the source is gone.
  if (playing.ended || (playing.paused && !playing.device)) return;

  const double length = static_cast<double>(playing.clip->frames) / playing.clip->rate;
  // The same lower bound as in Sound, so that the tracked position keeps pace with the source.
  playing.position += static_cast<double>(seconds) * std::max(playing.state.pitch, 0.01f);
  if (playing.state.loop)
    playing.position = playing.position < length ? playing.position : std::fmod(playing.position, length);
  else if (playing.device)
    playing.ended = playing.device->HasEnded() && !device_->IsLost();  // a lost device stops them all
  else
    playing.ended = playing.position >= length;
}

}  // namespace engine
