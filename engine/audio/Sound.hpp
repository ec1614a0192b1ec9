#pragma once
#include "engine/audio/AudioListener.hpp"
#include "engine/audio/AudioSource.hpp"
#include "engine/audio/ReverbZone.hpp"
#include "engine/objects/World.hpp"

namespace engine {

/// The audio system of a world: feeds its sources, listener and reverb zones to the Mixer once a frame.
///
///   world.AddSystem<Sound>(world, Mixer::Output::Speakers);
class Sound : public System {
 public:
  Sound(World& world, Mixer::Output output) : world_(world), mixer_(output) {}

  /// For bus volumes; group 0 is the master bus.
  Mixer& GetMixer() { return mixer_; }
  const AudioListener* Listener() const { return listeners_.empty() ? nullptr : listeners_.back(); }

  void Draw() override;

  static void AddTypes(ComponentTypes& types) { types.Add<AudioSource, AudioListener, ReverbZone>(); }
  static void RegisterLoaders(Resources& resources) { resources.RegisterLoader<SoundClip>(".ogg", SoundClip::Read); }

 private:
  friend class AudioSource;
  friend class AudioListener;
  friend class ReverbZone;

  World& world_;
  Mixer mixer_;
  std::vector<AudioSource*> sources_;
  std::vector<AudioListener*> listeners_;
  std::vector<ReverbZone*> zones_;
};

}  // namespace engine
