/*
 * Plays music through one audio source and sound effects through another, both on an object that
 * outlives scene changes. PlayMusic cancels the fades, replaces the clip and its end timer, then
 * sets the volume or starts a fade-in. StopMusic forgets the path and the timer first, and stops
 * the source at once or when the fade-out ends. CreateAudioSouceGo has to run before any call that
 * uses the sources.
 */
#include "framework/sound/AudioManager.hpp"

#include "engine/audio/Sound.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using engine::AudioSource;
using engine::Tweens;

namespace {

constexpr float kFadeInTime = 20;  // s
constexpr float kFadeOutTime = 1;  // s

}  // namespace

void AudioManager::CreateAudioSouceGo() {
  // A second call would otherwise add another object with its own pair of sources.
  if (musicSource_) return;
  engine::Object& object = GameWorld().Create("[AudioManager]");
  object.survivesScenes = true;
  musicSource_ = object.Add<AudioSource>();
  soundSource_ = object.Add<AudioSource>();
}

void AudioManager::SetAudioVolume(float value) {
  soundSource_->volume = value;
}

// During a fade-out the value is only stored, and applies from the next PlayMusic.
void AudioManager::SetMusicVolume(float value) {
  musicVolume_ = value;
  GameWorld().Get<Tweens>().Stop(fadeIn_);
  if (!fadeOut_) musicSource_->volume = value;  // a fade-out isn't interrupted
}

void AudioManager::PlayMusic(const std::string& path, bool immediately, Callback onComplete) {
  if (!currentPlayingMusic_.empty() && currentPlayingMusic_ == path) {
    LogUtils::Warning("当前正在播放的音乐重合，不执行，audioPath: ", path);
    return;
  }
  CancelFades();  // a running fade-out would stop the new track
  currentPlayingMusic_ = path;
  PlayMusicAndExecuteFinishCallback(path, std::move(onComplete));
  musicSource_->volume = immediately ? musicVolume_ : 0;
  if (!immediately) fadeIn_ = Fade(musicVolume_, kFadeInTime);
}

void AudioManager::PlayMusicAndExecuteFinishCallback(const std::string& path, Callback onComplete) {
  Tweens& tweens = GameWorld().Get<Tweens>();
  // Without this the previous track's callback would still run, in the middle of the new track.
  tweens.Stop(endTimer_);
  musicSource_->Stop();
  musicSource_->clip = GetAudioClip(path);
  musicSource_->Play();
  // A missing clip counts as 0 s long, so the callback still comes.
  const float length = musicSource_->clip ? musicSource_->clip->Length() : 0;
  endTimer_ = tweens.Call(length, [path, onComplete] {
    if (!onComplete) return;
    LogUtils::Yellow("音乐播放结束，执行回调，audioPath: ", path);
    onComplete();
  });
}

void AudioManager::StopMusic(bool needFadeOut) {
  // Once the path is cleared, the same track can be started again, even while it is still fading
  // out.
  currentPlayingMusic_.clear();
  GameWorld().Get<Tweens>().Stop(endTimer_);
  CancelFades();
  const auto stop = [this, needFadeOut] {
    LogUtils::Yellow("停止音乐，needFadeOut: ", needFadeOut);
    musicSource_->Stop();
  };
  if (needFadeOut)
    fadeOut_ = Fade(0, kFadeOutTime, stop);
  else
    stop();
}

engine::Playing AudioManager::Fade(float to, float seconds, Callback then) {
  engine::Tween fade = engine::Change<&AudioSource::volume>(*musicSource_, to, seconds);
  if (then) fade.Then(std::move(then));
  return GameWorld().Get<Tweens>().Play(fade);
}

void AudioManager::CancelFades() {
  GameWorld().Get<Tweens>().Stop(fadeIn_);
  GameWorld().Get<Tweens>().Stop(fadeOut_);
}

void AudioManager::PlaySound(const std::string& path) {
  constexpr double kShortestInterval = 0.05;  // s
  const double now = GameWorld().RealTime();
  // A first play stores `now` and passes. With plays at 1.00, 1.03 and 1.06 s the second is
  // dropped, but the third is heard: a dropped play doesn't move the stored time.
  const auto [last, isFirst] = lastPlayed_.try_emplace(path, now);
  if (!isFirst && now - last->second < kShortestInterval) return;
  last->second = now;
  soundSource_->PlayOneShot(GetAudioClip(path));
}

void AudioManager::StopSound() {
  soundSource_->Stop();
}

engine::Asset<engine::SoundClip> AudioManager::GetAudioClip(const std::string& path) {
  return ResourcesManager::Instance().LoadAudioClip(path);
}

void AudioManager::Mute() {
  GameWorld().Get<engine::Sound>().GetMixer().SetVolume(0, 0);
}
void AudioManager::Unmute() {
  GameWorld().Get<engine::Sound>().GetMixer().SetVolume(0, 1);
}

}  // namespace framework
