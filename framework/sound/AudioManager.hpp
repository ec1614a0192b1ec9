#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/audio/AudioSource.hpp"
#include "engine/tween/Tweens.hpp"
#include "framework/Singleton.hpp"
#include "framework/constants/AudioPathConst.hpp"

namespace framework {

/// Music, one track at a time, and non-positional (2D) sound effects. Positional sounds have their own sources.
class AudioManager : public ManagerSingleton<AudioManager> {
 public:
  using Callback = std::function<void()>;

  void Init() override { CreateAudioSouceGo(); }
  void CreateAudioSouceGo();

  void SetAudioVolume(float value);
  void SetMusicVolume(float value);  ///< also ends a running fade-in

  /// Fades the track in over 20 s, or starts at the player's volume if `immediately`. `onComplete` runs after the
  /// clip's length. The current track is never restarted.
  void PlayMusic(const std::string& path, bool immediately, Callback onComplete = {});
  void PlayMusicAndExecuteFinishCallback(const std::string& path, Callback onComplete);  ///< without a fade
  void StopMusic(bool needFadeOut);

  /// Sounds may overlap, but several equal ones at once, as of panels that open together, count as one: they would add
  /// up to a bang. A missing one is silent.
  void PlaySound(const std::string& path);
  engine::Asset<engine::SoundClip> GetAudioClip(const std::string& path);

  // The game doesn't use these yet.
  void StopSound();
  engine::AudioSource& MusicSource() const { return *musicSource_; }
  void Mute();
  void Unmute();

 private:
  engine::Playing Fade(float to, float seconds, Callback then = {});
  void CancelFades();

  engine::Ref<engine::AudioSource> musicSource_;
  engine::Ref<engine::AudioSource> soundSource_;
  std::map<std::string, double> lastPlayed_;  ///< when each sound began, World::RealTime
  std::string currentPlayingMusic_;
  engine::Playing endTimer_;
  engine::Playing fadeIn_;
  engine::Playing fadeOut_;
  float musicVolume_ = 1;  ///< the player's setting
};

}  // namespace framework
