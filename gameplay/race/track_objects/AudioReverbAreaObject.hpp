#pragma once
#include "engine/physics/Collider.hpp"
#include "engine/physics/ContactListener.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

/// Beside a trigger collider, as in a tunnel: while the player's car is inside, its engine has this reverb.
class AudioReverbAreaObject : public engine::Component, public engine::ContactListener {
 public:
  FIELDS(AudioReverbAreaObject)
  FIELD(engine::ReverbPreset, TargetReverbPreset);
  FIELD(bool, IsSubReverbZone, false);  ///< it lies inside another zone, and takes precedence there

  void TriggerEnter(engine::Collider& own, engine::Collider& other) override;
  void TriggerLeave(engine::Collider& own, engine::Collider* other) override;

 private:
  void ApplyReverbAtCar() const;

  engine::Ref<engine::Object> car_;  ///< the player's, while it is inside
  double enterTime_ = 0;             ///< World::Time
};

}  // namespace gameplay
