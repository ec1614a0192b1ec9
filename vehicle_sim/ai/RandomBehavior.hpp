#pragma once
#include "engine/core/Fields.hpp"

namespace vehicle_sim {

/// Random variation of a driver's steering and pace. Race control sets it per role (player or opponent).
struct RandomBehavior {
  FIELDS(RandomBehavior)
  FIELD(bool, randomizeSteerBehaviorActive, false);
  FIELD(float, randomizeSteerBehaviorAmount, 0.5f);
  FIELD(float, randomizeSteerBehaviorTimeWait, 1);  ///< s between random draws
  FIELD(bool, randomizeSpeedBehaviorActive, true);
  FIELD(float, randomizeSpeedBehaviorThrottleRaycastAmount, 1);
  FIELD(float, randomizeSpeedBehaviorThrottleNavigatorAmount, 1);
  FIELD(float, randomizeSpeedBehaviorNextTimeAmountMin, 10);  ///< s
  FIELD(float, randomizeSpeedBehaviorNextTimeAmountMax, 30);
};

}  // namespace vehicle_sim
