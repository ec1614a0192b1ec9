#pragma once
#include <deque>
#include <vector>

#include "engine/audio/AudioSource.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/utils/ColliderTrigger.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

class RaceScenePassByComponent;

enum class AudioPassByType { None = 0, TrafficVehicleHorn, SmallObstacle, BigObstacle };

/// A pooled sound emitter that follows what it sounds for.
class PassByAudioEntity : public framework::EntityBase {
 public:
  PassByAudioEntity();
  void Init(engine::Object* target, AudioPassByType type);
  void Update(float deltaTime) override;
  void PlayWooshSound();
  void PlayHornSound();
  bool IsPlaying() const { return wooshAudioSource->IsPlaying() || hornAudioSource->IsPlaying(); }

 private:
  engine::Ref<engine::Object> target_;
  AudioPassByType type_ = AudioPassByType::None;
  Bound<engine::AudioSource> wooshAudioSource{this, "Woosh_AudioSource"};
  Bound<engine::AudioSource> hornAudioSource{this, "Horn_AudioSource"};
};

/// A trigger volume around the player's car that reports the static obstacles it passes.
class PassByTriggerEntity : public framework::EntityBase {
 public:
  PassByTriggerEntity();
  void Init(std::function<void(engine::Object& obstacle)> onPass);
  void Update(float deltaTime) override;

 private:
  Bound<framework::ColliderTrigger> passByColliderTrigger{this, "PassBy_ColliderTrigger"};
};

/// The whoosh of obstacles that the player's car passes. No race has it in its list of components at present.
class RaceScenePassByComponent : public IRaceSceneComponent {
 public:
  using Emitter = framework::EntityRef<PassByAudioEntity>;
  static engine::Asset<engine::SoundClip> GetAudioClip(AudioPassByType type);

  void InitEntity() override;
  void Update(float deltaTime) override;
  Emitter GetFromPool(engine::Object& target, AudioPassByType type);
  void RecycleToPool(Emitter emitter);  ///< happens by itself when its clip has ended

  std::deque<Emitter> PassByWooshObjectPool;
  std::vector<Emitter> InUsePassByWooshObjectList;

 private:
  void CreatePooledEmitter();

  framework::EntityRef<PassByTriggerEntity> trigger_;
  engine::Ref<engine::Object> emitterParent_;
  int createdCount_ = 0;
};

}  // namespace gameplay
