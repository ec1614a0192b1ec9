#include "gameplay/race/track_objects/AudioReverbAreaObject.hpp"

namespace gameplay {

void AudioReverbAreaObject::TriggerEnter(engine::Collider& /*own*/, engine::Collider& other) {
  RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.IsColliderFromPlayerVehicle(other)) return;
  if (inside_.empty()) race.ChangeEngineSoundReverb(TargetReverbPreset);
  inside_.emplace_back(other);
}

void AudioReverbAreaObject::TriggerLeave(engine::Collider& /*own*/, engine::Collider* other) {
  const size_t left =
      std::erase_if(inside_, [other](const auto& collider) { return !collider || collider.Get() == other; });
  if (left == 0 || !inside_.empty()) return;
  RaceSceneModel& race = RaceSceneModel::Instance();
  race.ChangeEngineSoundReverb(IsSubReverbZone ? race.LastReverbPreset : RaceSceneModel::DefaultReverbPreset);
}

}  // namespace gameplay
