#pragma once
#include <functional>
#include <string>

#include "engine/audio/AudioSource.hpp"
#include "engine/tween/Tweens.hpp"
#include "framework/Singleton.hpp"
#include "framework/constants/AudioPathConst.hpp"

namespace framework {

/// Music, one track at a time, and short sounds that are heard everywhere alike. What sounds from a place in the scene
/// has sources of its own.
class AudioManager : public ManagerSingleton<AudioManager> {
 public:
  using Callback = std::function<void()>;

  void Init() override { CreateAudioSouceGo(); }
  void CreateAudioSouceGo();

  void SetAudioVolume(float value);
  void SetMusicVolume(float value);  ///< a track that is fading in goes on at this volume

  /// The new track climbs from silence to the player's volume in 20 s, or begins at that volume `immediately`.
  /// `onComplete` runs when it has played for its length. The current track is never restarted.
  void PlayMusic(const std::string& path, bool immediately, Callback onComplete = {});
  void PlayMusicAndExecuteFinishCallback(const std::string& path, Callback onComplete);  ///< at once, as loud as it is
  void StopMusic(bool needFadeOut);

  void PlaySound(const std::string& path);  ///< sounds may overlap; a missing one is silent
  void StopSound();
  engine::Asset<engine::SoundClip> GetAudioClip(const std::string& path);
  engine::AudioSource& MusicSource() const { return *musicSource_; }
  void Mute();
  void Unmute();

 private:
  engine::Playing Fade(float to, float seconds, Callback then = {});
  void EndFades();

  engine::Ref<engine::AudioSource> musicSource_, soundSource_;
  std::string currentPlayingMusic_;
  engine::Playing endTimer_, fadeUp_, fadeOut_;
  float musicVolume_ = 1;  ///< the player's
};

}  // namespace framework
