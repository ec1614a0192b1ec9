#pragma once
#include "vehicle_sim/ai/DrivenCar.hpp"
#include "vehicle_sim/ai/QVAICore.hpp"

namespace vehicle_sim {

/// Cuts a two-wheeler's throttle the more, the higher its front wheel rises. `forward` is the vehicle's direction in
/// world space. The driver's own step doesn't call it.
inline void AI_TwoWheels_TractionControl(QVAICore& core, const CarState& car, const Vec3& forward) {
  constexpr float kCutPerPitch = 5;  // per sine of the pitch angle
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  if (car.minNumWheels != 2 || car.numWheelGrounded != 1 || !settings.reduceThrottleWhenWheelie) return;
  const float cut = std::max(forward.y, 0.0f) * settings.reduceThrottleWhenWheelieAmount * kCutPerPitch;
  Ease(core.wheelieThrottleReductor, cut, (1 - settings.reduceThrottleWhenWheelieDamper) * core.fixed_time_dt);
  core.navigatorThrottleInput *= 1 - Clamp01(core.wheelieThrottleReductor);
}

}  // namespace vehicle_sim
