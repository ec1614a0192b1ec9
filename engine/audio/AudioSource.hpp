#pragma once
#include "engine/audio/Mixer.hpp"
#include "engine/audio/VelocityEstimator.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// Plays clips at its object's position. Fields may change during playback; disabling it stops playback.
class AudioSource : public Component {
 public:
  FIELDS(AudioSource)
  FIELD(Asset<SoundClip>, clip);
  FIELD(std::string, group);  ///< mixer bus, see Mixer::Group: "Cars/Engine"
  FIELD(float, volume, 1);
  FIELD(float, pitch, 1);
  FIELD(bool, loop, false);
  FIELD(bool, playOnWake, false);
  FIELD(int, priority, 128);      ///< 0 to 255; at the voice limit, high numbers are muted first
  FIELD(float, spatialBlend, 0);  ///< 0: 2D; 1: fully 3D
  FIELD(RollOff, rollOff, RollOff::Logarithmic);
  FIELD(float, minDistance, 1);    ///< m, full volume up to here
  FIELD(float, maxDistance, 500);  ///< m, silent from here
  FIELD(float, dopplerLevel, 1);   ///< 0: no Doppler effect

  /// Starts `from` seconds into the clip. Sources that start in the same frame stay synchronised.
  void Play(float from = 0);
  /// Plays a clip once on top of the current one, at a multiple of the source's volume.
  void PlayOneShot(Asset<SoundClip> sound, float volumeScale = 1);
  void Stop();             ///< one-shots too
  bool IsPlaying() const;  ///< its clip or a one-shot; not while paused

  void Enable() override;
  void Disable() override;

  // The game doesn't use these yet.
  void Pause();
  void Resume();
  float Time() const;  ///< seconds into its clip

 private:
  friend class Sound;
  struct Shot {
    Mixer::Voice voice;
    float volumeScale;
  };

  Mixer* FindMixer() const;
  VoiceState State(Mixer& mixer) const;
  void Follow(Mixer& mixer, float seconds);

  Mixer::Voice voice_ = 0;
  std::vector<Shot> shots_;
  VelocityEstimator motion_;
  bool paused_ = false;
};

}  // namespace engine
