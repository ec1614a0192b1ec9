#pragma once
#include "engine/audio/Mixer.hpp"
#include "engine/audio/Motion.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// Plays sounds where its object is. Its fields may change while it plays. Switched off, it falls silent.
class AudioSource : public Component {
 public:
  FIELDS(AudioSource)
  FIELD(Asset<SoundClip>, clip);
  FIELD(std::string, group);  ///< its path in the mix, see Mixer::Group: "Cars/Engine"
  FIELD(float, volume, 1);
  FIELD(float, pitch, 1);
  FIELD(bool, loop, false);
  FIELD(bool, playOnWake, false);
  FIELD(int, priority, 128);      ///< 0 to 255; when too many play, high numbers fall silent first
  FIELD(float, spatialBlend, 0);  ///< 0: heard everywhere alike; 1: from its place
  FIELD(RollOff, rollOff, RollOff::Logarithmic);
  FIELD(float, minDistance, 1);    ///< m, full volume up to here
  FIELD(float, maxDistance, 500);  ///< m, silent from here
  FIELD(float, dopplerLevel, 1);   ///< 0: speed doesn't change the pitch

  /// From the beginning, or from so many seconds into the clip. Sources that start in one frame stay in step.
  void Play(float from = 0);
  /// Beside what already plays, and at this share of the source's volume.
  void PlayOneShot(Asset<SoundClip> sound, float volumeScale = 1);
  void Stop();  ///< one-shots too
  void Pause();
  void Resume();
  bool IsPlaying() const;  ///< its clip or a one-shot; not while paused
  float Time() const;      ///< seconds into its clip

  void Enable() override;
  void Disable() override;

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
  Motion motion_;
  bool paused_ = false;
};

}  // namespace engine
