/*
 * Connects the audio components of a world to its mixer. Components put raw pointers to themselves
 * into the lists of the Sound service in Enable and take them out in Disable, so Draw deals just
 * with those registered at the time. Once a frame Draw places the listener, picks a reverb preset,
 * lets the sources pass their current fields to their voices and then advances the mixer. Playing,
 * pausing and stopping reach the mixer at once, without waiting for Draw.
 */
#include "engine/audio/Sound.hpp"

namespace engine {

namespace {

template <class T>
void Register(const Component& component, std::vector<T*> Sound::*list, T* self) {
  if (Sound* sound = component.GetWorld().FindService<Sound>()) (sound->*list).push_back(self);
}

template <class T>
void Unregister(const Component& component, std::vector<T*> Sound::*list, T* self) {
  // Erasing keeps the order of the rest, which Sound::Listener relies on: the back of the list is
  // the listener enabled last.
  if (Sound* sound = component.GetWorld().FindService<Sound>()) std::erase(sound->*list, self);
}

}  // namespace

void AudioListener::Enable() {
  Register(*this, &Sound::listeners_, this);
}
void AudioListener::Disable() {
  Unregister(*this, &Sound::listeners_, this);
}
void ReverbZone::Enable() {
  Register(*this, &Sound::zones_, this);
}
void ReverbZone::Disable() {
  Unregister(*this, &Sound::zones_, this);
}

void AudioSource::Enable() {
  Register(*this, &Sound::sources_, this);
  if (playOnWake) Play();
}

void AudioSource::Disable() {
  Stop();
  Unregister(*this, &Sound::sources_, this);
}

Mixer* AudioSource::FindMixer() const {
  Sound* sound = IsOn() ? GetWorld().FindService<Sound>() : nullptr;
  return sound ? &sound->mixer_ : nullptr;
}

VoiceState AudioSource::State(Mixer& mixer) const {
  return {.group = mixer.Group(group),
          .volume = volume,
          .pitch = pitch,
          .loop = loop,
          .priority = priority,
          .placed = spatialBlend,
          .position = GetObject().Position(),
          .velocity = motion_.Velocity(),
          .doppler = dopplerLevel,
          .rollOff = rollOff,
          .near = minDistance,
          .far = maxDistance};
}

void AudioSource::Play(float from) {
  Mixer* mixer = FindMixer();
  if (!mixer) return;
  // Replaces the main voice but leaves one-shots running.
  mixer->Stop(voice_);
  voice_ = mixer->Play(clip, State(*mixer), from);
  paused_ = false;
}

void AudioSource::PlayOneShot(Asset<SoundClip> sound, float volumeScale) {
  Mixer* mixer = FindMixer();
  if (!mixer) return;
  VoiceState state = State(*mixer);
  state.volume *= volumeScale;
  state.loop = false;
  // The scale is stored with the voice because Follow computes the volume anew each frame.
  if (const Mixer::Voice shot = mixer->Play(std::move(sound), state)) shots_.push_back({shot, volumeScale});
}

void AudioSource::Stop() {
  // Looks up the service itself, since FindMixer gives null for a source that isn't on, and its
  // voices must still be stopped.
  Sound* sound = GetWorld().FindService<Sound>();
  if (!sound) return;
  sound->mixer_.Stop(voice_);
  for (const Shot& shot : shots_) sound->mixer_.Stop(shot.voice);
  shots_.clear();
  voice_ = 0;
}

void AudioSource::Pause() {
  paused_ = true;
  // One-shots aren't paused, so IsPlaying can still be true afterwards.
  if (Mixer* mixer = FindMixer()) mixer->Pause(voice_, true);
}

void AudioSource::Resume() {
  paused_ = false;
  if (Mixer* mixer = FindMixer()) mixer->Pause(voice_, false);
}

bool AudioSource::IsPlaying() const {
  const Mixer* mixer = FindMixer();
  if (!mixer) return false;
  return (mixer->IsPlaying(voice_) && !paused_) ||
         std::any_of(shots_.begin(), shots_.end(), [&](const Shot& shot) { return mixer->IsPlaying(shot.voice); });
}

float AudioSource::Time() const {
  const Mixer* mixer = FindMixer();
  return mixer ? mixer->Position(voice_) : 0;
}

void AudioSource::Follow(Mixer& mixer, float seconds) {
  // Comes before the early return so that a silent source already has a velocity when it starts to
  // play.
  motion_.Follow(GetObject().Position(), seconds);
  std::erase_if(shots_, [&](const Shot& shot) { return !mixer.IsPlaying(shot.voice); });
  if (!voice_ && shots_.empty()) return;
  VoiceState state = State(mixer);
  mixer.Set(voice_, state);
  for (const Shot& shot : shots_) {
    // Starts from the field, not from the previous shot's result: volume 0.5 and scale 0.5 give
    // 0.25 each time.
    state.volume = volume * shot.volumeScale;
    mixer.Set(shot.voice, state);
  }
}

void Sound::Draw() {
  // Zero while the world stands still, which holds the velocities; the mixer still gets real time
  // below.
  const float deltaTime = world_.Delta() > 0 ? world_.RealDelta() : 0;
  const AudioListener* active = Listener();
  for (AudioListener* listener : listeners_) listener->motion_.Follow(listener->GetObject().Position(), deltaTime);
  ReverbPreset preset = ReverbPreset::None;
  if (active) {
    const Object& head = active->GetObject();
    mixer_.SetListener(head.Position(), active->motion_.Velocity(), head.Forward(), head.Up());
    // Starting at 1 shuts out zones that don't reach the head. At 6 m, a radius of 15 gives 0.4
    // and beats a radius of 4 at 2 m, which gives 0.5.
    float nearest = 1;  // of the radius
    for (const ReverbZone* zone : zones_) {
      const float distance = Distance(zone->GetObject().Position(), head.Position()) / std::max(zone->radius, 0.01f);
      if (distance >= nearest) continue;
      nearest = distance;
      preset = zone->preset;
    }
  }
  mixer_.SetReverb(preset);
  for (AudioSource* source : sources_) source->Follow(mixer_, deltaTime);
  mixer_.Update(world_.RealDelta());
}

}  // namespace engine
