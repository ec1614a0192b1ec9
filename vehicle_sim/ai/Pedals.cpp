// Throttle and brake.
#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace vehicle_sim {

void QVAI_Main::ThrottleBrakeInputs() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  float throttle = core.startThrottleInput, brake = core.startBrakeInput;
  if (!core.semaphoreActive && !IsInPitStop()) {
    Damp(core.navigatorParameter, core.finalTargetSpeed - core.rigidSpeed_kph, settings.navigatorParameterDamper,
         core.fixed_time_dt);
    Damp(core.rayCastParameter, Clamp01(core.rayCastReductor) * 2 - 1, settings.rayCastParameterDamper,
         core.fixed_time_dt);
    const float wanted =
        Clamp01((core.navigatorParameter - settings.throttleNavigatorDelay) * settings.throttleNavigatorSensibility);
    if (!core.isRaceTrack && wanted > core.navigatorThrottleInput)
      Ease(core.navigatorThrottleInput, wanted, 0.005f * core.fixed_time_dt);  // gently through the pit lane
    else
      core.navigatorThrottleInput = wanted;
    core.navigatorBrakeInput = Square(Clamp01((-core.navigatorParameter - settings.brakeNavigatorDelay) *
                                              settings.brakeNavigatorSensibility * 0.05f));
    core.raycastThrottleInput = Clamp01(core.rayCastParameter);
    core.raycastBrakeInput = Clamp01(-core.rayCastParameter);
    // It stands across the road, or the wrong way round.
    constexpr float kAcross = 0.4f, kGently = 0.15f;
    if (core.dotDirection <= kAcross && core.waypointStatus != WaypointStatus::startInsideGarage && core.direction > 0)
      core.navigatorThrottleInput = std::min(core.navigatorThrottleInput, kGently);
    AI_TractionControl();
    throttle = core.navigatorThrottleInput * core.raycastThrottleInput;
    brake = Clamp01(settings.brakeSensitvity * 2 * (core.navigatorBrakeInput + core.raycastBrakeInput));
  }
  if (core.numWheelGrounded == 0) return;
  core.aiThrottleInput = core.resetCrashTime > 1 ? 0 : throttle;
  if (settings.brakeSmoothActive)
    Damp(core.aiBrakeInput, brake, settings.brakeSmooth, core.fixed_time_dt);
  else
    core.aiBrakeInput = brake;
}

/// Spinning wheels don't get a car off the line.
void QVAI_Main::AI_TractionControl() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  core.slipThrottleReductor = 1;
  if (!Car() || !settings.reduceThrottleWhenSlip) return;
  constexpr float kSlow = 0.2f;  // of the top speed
  if (core.normalizedSpeed >= kSlow) {
    core.wheelMotorTorqueTCSReductor = 1;
    return;
  }
  core.slipThrottleReductor = Car()->SlipThrottleReductor(
      core.wheelMotorTorqueTCSReductor, settings.reduceThrottleWhenSlipDamper, settings.reduceThrottleWhenSlipAmount);
  core.navigatorThrottleInput =
      Lerp(core.navigatorThrottleInput / 100, core.navigatorThrottleInput, core.slipThrottleReductor);
}

/// In the air all is let go.
void QVAI_Main::ZeroGrounded() {
  QVAICore& core = qvaiCore;
  if (core.numWheelGrounded > 0) return;
  for (float* input : {&core.aiSteeringInput, &core.aiThrottleInput, &core.aiBrakeInput, &core.aiHandbrakeInput}) {
    Ease(*input, 0.0f, core.fixed_time_dt / 5);
    if (std::abs(*input) < 0.005f) *input = 0;
  }
}

}  // namespace vehicle_sim
