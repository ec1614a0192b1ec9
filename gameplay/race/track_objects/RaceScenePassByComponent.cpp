/*
 * Plays a whoosh when the player's car passes a static obstacle. A trigger volume follows the car
 * and reports obstacles to the component, which takes an emitter from its pool, puts it at the
 * obstacle and plays the sound. Each Update moves the emitters in use along with their targets and
 * returns the silent ones to the pool.
 */
#include "gameplay/race/track_objects/RaceScenePassByComponent.hpp"

#include "framework/constants/AudioPathConst.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/sound/AudioManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

// ---- PassByAudioEntity ----

PassByAudioEntity::PassByAudioEntity() : EntityBase(framework::PrefabPathConst::PassByAudioEntity) {}

void PassByAudioEntity::Init(engine::Object* target, AudioPassByType type) {
  target_ = target;
  type_ = type;
  // Moves the emitter to its target at once, so that the sound doesn't start where the emitter was
  // last used.
  Update(0);
}

void PassByAudioEntity::Update(float /*deltaTime*/) {
  if (target_) gameObject->SetPositionAndRotation(target_->Position(), target_->Rotation());
}

void PassByAudioEntity::PlayWooshSound() {
  if (const auto clip = RaceScenePassByComponent::GetAudioClip(type_)) wooshAudioSource->PlayOneShot(clip);
}

void PassByAudioEntity::PlayHornSound() {
  if (const auto clip = RaceScenePassByComponent::GetAudioClip(AudioPassByType::TrafficVehicleHorn))
    hornAudioSource->PlayOneShot(clip);
}

// ---- PassByTriggerEntity ----

PassByTriggerEntity::PassByTriggerEntity() : EntityBase(framework::PrefabPathConst::PassByTriggerEntity) {}

void PassByTriggerEntity::Init(std::function<void(engine::Object& obstacle)> onPass) {
  passByColliderTrigger->OnTriggerEnterCallback = [onPass = std::move(onPass)](engine::Collider& other) {
    // Static means neither a trigger itself nor attached to a Body, on its own object or on a
    // parent. A bare wall counts; a collider below a moving car's Body doesn't.
    const bool isStatic = !other.trigger && !other.GetObject().Find<engine::Body>(engine::Search::Parents);
    if (isStatic && RaceSceneModel::Instance().PlayerVehicle) onPass(other.GetObject());
  };
}

void PassByTriggerEntity::Update(float /*deltaTime*/) {
  if (const engine::Object* car = RaceSceneModel::Instance().PlayerVehicle.Get())
    gameObject->SetPositionAndRotation(car->Position(), car->Rotation());
}

// ---- RaceScenePassByComponent ----

engine::Asset<engine::SoundClip> RaceScenePassByComponent::GetAudioClip(AudioPassByType type) {
  using framework::AudioPathConst;
  // The enum's value is the index: SmallObstacle is 2 and gets Woosh_PassBy1. A new type needs its
  // clip at the same position.
  constexpr const char* kClips[] = {AudioPathConst::Woosh_PassByEV, AudioPathConst::Woosh_PassByFastSpeed,
                                    AudioPathConst::Woosh_PassBy1, AudioPathConst::Woosh_PassByFastSpeedLong};
  return framework::AudioManager::Instance().GetAudioClip(kClips[static_cast<int>(type)]);
}

void RaceScenePassByComponent::InitEntity() {
  emitterParent_ = framework::GameWorld().Create("[AudioPassByEntityParent]");
  trigger_ = framework::MakeEntity<PassByTriggerEntity>();
  trigger_->Init(WhileAlive(
      [this](engine::Object& obstacle) { GetFromPool(obstacle, AudioPassByType::SmallObstacle)->PlayWooshSound(); }));
}

void RaceScenePassByComponent::Update(float deltaTime) {
  constexpr int kPreloadCount = 50;  // one in each frame
  if (!trigger_) return;
  // Creation is spread over frames to avoid one long one. Emitters made on demand count too, so
  // they shorten the preload rather than add to it.
  if (createdCount_ < kPreloadCount) CreatePooledEmitter();
  trigger_->Update(deltaTime);
  // The loop runs over a copy, because RecycleToPool erases from the list and would invalidate its
  // iterators.
  for (const Emitter& emitter : std::vector(InUsePassByWooshObjectList)) {
    emitter->Update(deltaTime);
    if (!emitter->IsPlaying()) RecycleToPool(emitter);
  }
}

void RaceScenePassByComponent::CreatePooledEmitter() {
  ++createdCount_;
  PassByWooshObjectPool.emplace_back(framework::MakeEntity<PassByAudioEntity>(*emitterParent_))->OnRecycleByPool();
}

// The caller must start a sound before the next Update, which takes back any emitter that isn't
// playing.
RaceScenePassByComponent::Emitter RaceScenePassByComponent::GetFromPool(engine::Object& target, AudioPassByType type) {
  // The pool may run dry before the preload is done or when many sounds overlap; front() needs at
  // least one element.
  if (PassByWooshObjectPool.empty()) CreatePooledEmitter();
  const Emitter emitter = PassByWooshObjectPool.front();
  PassByWooshObjectPool.pop_front();
  emitter->OnGetByPool();
  emitter->Init(&target, type);
  return InUsePassByWooshObjectList.emplace_back(emitter);
}

void RaceScenePassByComponent::RecycleToPool(Emitter emitter) {
  // Only an emitter that was in use goes back, so a second call for the same one can't put it into
  // the pool twice.
  if (std::erase(InUsePassByWooshObjectList, emitter) == 0) return;
  emitter->OnRecycleByPool();
  PassByWooshObjectPool.push_back(emitter);
}

}  // namespace gameplay
