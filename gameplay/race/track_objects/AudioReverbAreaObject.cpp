/*
 * Chooses the reverb of the engine's sound from the zones that hold the player's car. Entering
 * marks a zone with the car and the time, leaving clears the mark, and after either one all zones
 * are compared again.
 */
#include "gameplay/race/track_objects/AudioReverbAreaObject.hpp"

#include <tuple>

namespace gameplay {

void AudioReverbAreaObject::TriggerEnter(engine::Collider& /*own*/, engine::Collider& other) {
  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.IsColliderFromPlayerVehicle(other)) return;
  car_ = race.PlayerVehicle;
  enterTime_ = GetWorld().Time();
  ApplyReverbAtCar();
}

void AudioReverbAreaObject::TriggerLeave(engine::Collider& /*own*/, engine::Collider* other) {
  if (!other || !RaceSceneModel::Instance().IsColliderFromPlayerVehicle(*other)) return;
  car_ = {};
  ApplyReverbAtCar();
}

/// Zones may touch or overlap, and a car enters the next one before it has left the last.
void AudioReverbAreaObject::ApplyReverbAtCar() const {
  const AudioReverbAreaObject* innermost = nullptr;
  // Tuples compare from left to right: a sub-zone entered at 3 s beats a plain zone entered at 5
  // s, and between two plain zones the later one wins.
  const auto rank = [](const AudioReverbAreaObject& zone) { return std::tuple(zone.IsSubReverbZone, zone.enterTime_); };
  for (const AudioReverbAreaObject* zone : GetWorld().FindAll<AudioReverbAreaObject>())
    if (zone->car_ && (!innermost || rank(*zone) > rank(*innermost))) innermost = zone;
  RaceSceneModel::Instance().ChangeEngineSoundReverb(innermost ? innermost->TargetReverbPreset
                                                               : RaceSceneModel::DefaultReverbPreset);
}

}  // namespace gameplay
