#include "vehicle_view/sound/VehicleSounds.hpp"

#include "engine/physics/Body.hpp"
#include "vehicle_view/sound/EngineLayers.hpp"

namespace vehicle_view {

using engine::Mixer;
using engine::ReverbPreset;
using engine::ReverbZone;

/// May outlive the mixer and the object that it follows.
class VehicleSounds::Voice : public VehicleVoice {
 public:
  Voice(VehicleSounds& sounds, const Asset<SoundClip>& sound, const VoiceRequest& request, Object& at)
      : sounds_(&sounds), sound_(sound), at_(at) {
    if (auto* body = at.Find<engine::Body>(Search::Parents)) body_ = body;
    clip = sound->path;
    state_ = {.group = sounds.mixer_.Group(request.group),
              .volume = 0,
              .loop = request.loop,
              .priority = request.priority,
              .placed = 1,
              .doppler = request.doppler,
              .near = request.minRolloffDistance,
              .far = request.maxRolloffDistance};
    Move();
    const auto* leader = dynamic_cast<const Voice*>(request.inStepWith);
    voice_ = leader && leader->IsPlaying() ? sounds.mixer_.PlayInStep(sound, state_, leader->voice_)
                                           : sounds.mixer_.Play(sound, state_, request.start * sound->Length());
    sounds.voices_.push_back(this);
  }
  ~Voice() override {
    if (!sounds_) return;
    sounds_->mixer_.Stop(voice_);
    std::erase(sounds_->voices_, this);
  }

  void SetVolume(float gain) override {
    volume = gain;
    gain_ = gain;
  }
  void SetPitch(float pitch) override { state_.pitch = pitch; }
  bool IsPlaying() const override { return sounds_ && sounds_->mixer_.IsPlaying(voice_); }
  void Restart() override {
    if (!sounds_) return;
    sounds_->mixer_.Stop(voice_);
    voice_ = sounds_->mixer_.Play(sound_, state_);
  }

  void Follow() {
    Move();
    state_.volume = gain_ * sounds_->masterVolume;
    sounds_->mixer_.Set(voice_, state_);
  }
  void SetDoppler(const Object& emitter, float level) {
    if (at_.Get() == &emitter) state_.doppler = level;
  }
  void SetLowPass(float cutoff) { state_.lowPass = cutoff; }
  void Detach() { sounds_ = nullptr; }

 private:
  void Move() {
    if (!at_) return;
    state_.position = at_->Position();
    // Doppler uses the body's velocity: finite differences would start wrong and bend the pitch.
    state_.velocity = body_ ? body_->velocity : Vec3();
  }

  VehicleSounds* sounds_;
  Asset<SoundClip> sound_;
  Ref<Object> at_;
  Ref<engine::Body> body_;
  engine::VoiceState state_;
  Mixer::Voice voice_ = 0;
  float gain_ = 0;  ///< before the master volume
};

VehicleSounds::VehicleSounds(World& world) : world_(world), mixer_(world.Get<engine::Sound>().GetMixer()) {
  world.Provide(static_cast<VehicleAudio&>(*this));
  world.Get<Resources>().RegisterLoader<EngineLayers>(".yaml", EngineLayers::Read);
}

VehicleSounds::~VehicleSounds() {
  for (Voice* voice : voices_) voice->Detach();
}

std::unique_ptr<VehicleVoice> VehicleSounds::Play(const VoiceRequest& request, Object& at) {
  const auto clip = world_.Get<Resources>().Load<SoundClip>(request.clip);
  return clip ? std::make_unique<Voice>(*this, clip, request, at) : nullptr;
}

float VehicleSounds::ClipLength(const std::string& clip) const {
  const auto sound = world_.Get<Resources>().Load<SoundClip>(clip);
  return sound ? sound->Length() : 0;
}

void VehicleSounds::AddReverbZone(Object& at, int preset) {
  const auto count = static_cast<int>(NamesOf(ReverbPreset{}).size());
  if (preset <= 0 || preset >= count) return;
  at.GetOrAdd<ReverbZone>().preset = static_cast<ReverbPreset>(preset);
}

void VehicleSounds::SetDoppler(const Object& emitter, float level) {
  for (Voice* voice : voices_) voice->SetDoppler(emitter, level);
}

void VehicleSounds::AddLowPassFilter(VehicleVoice& voice, float cutoff) {
  dynamic_cast<Voice&>(voice).SetLowPass(cutoff);
}

void VehicleSounds::Layout() {
  if (!mixer_.HasDevice()) return;  // nobody hears them
  for (Voice* voice : voices_) voice->Follow();
}

}  // namespace vehicle_view
