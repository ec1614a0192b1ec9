#pragma once
#include "engine/core/Fields.hpp"

namespace vehicle_sim {

/// How much a driver's hand and mood vary. A race gives its own to the followed car and to all others.
struct RandomBehavior {
  FIELDS(RandomBehavior)
  FIELD(bool, randomizeSteerBehaviorActive, false);
  FIELD(float, randomizeSteerBehaviorAmount, 0.5f);
  FIELD(float, randomizeSteerBehaviorTimeWait, 1);  ///< s between two draws
  FIELD(bool, randomizeSpeedBehaviorActive, true);
  FIELD(float, randomizeSpeedBehaviorThrottleRaycastAmount, 1);
  FIELD(float, randomizeSpeedBehaviorThrottleNavigatorAmount, 1);
  FIELD(float, randomizeSpeedBehaviorNextTimeAmountMin, 10);  ///< s
  FIELD(float, randomizeSpeedBehaviorNextTimeAmountMax, 30);
};

}  // namespace vehicle_sim
