// Throttle and brake: a proportional controller on the speed error, limited by the sensors.
#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace vehicle_sim {

void QVAI_Main::ThrottleBrakeInputs() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  constexpr float kPitThrottleRamp = 0.005f;  // per step
  constexpr float kBrakePerKph = 0.05f;
  constexpr float kTrailBrakingSpeed = 50;  // km/h
  constexpr float kTrailBrakingLock = 0.6f;
  constexpr float kBrakeAtFullLock = 0.6f;
  float throttle = core.startThrottleInput;
  float brake = core.startBrakeInput;
  if (!core.semaphoreActive && !IsInPitStop()) {
    Damp(core.navigatorParameter, core.finalTargetSpeed - core.rigidSpeed_kph, settings.navigatorParameterDamper,
         core.fixed_time_dt);
    Damp(core.rayCastParameter, Clamp01(core.rayCastReductor) * 2 - 1, settings.rayCastParameterDamper,
         core.fixed_time_dt);
    const float wanted =
        Clamp01((core.navigatorParameter - settings.throttleNavigatorDelay) * settings.throttleNavigatorSensibility);
    if (!core.isRaceTrack && wanted > core.navigatorThrottleInput)
      Ease(core.navigatorThrottleInput, wanted, kPitThrottleRamp * core.fixed_time_dt);
    else
      core.navigatorThrottleInput = wanted;
    core.navigatorBrakeInput = Square(Clamp01((-core.navigatorParameter - settings.brakeNavigatorDelay) *
                                              settings.brakeNavigatorSensibility * kBrakePerKph));
    // Trail braking: the more lock a corner needs, the less brake. Front tyres that do both push the car wide. Without
    // any brake, though, a car that is too fast to turn in would hold full lock until it hits the barrier.
    if (core.rigidSpeed_kph > kTrailBrakingSpeed)
      core.navigatorBrakeInput *=
          Lerp(1.0f, kBrakeAtFullLock, InverseLerp(kTrailBrakingLock, 1.0f, std::abs(core.steeringInput)));
    core.raycastThrottleInput = Clamp01(core.rayCastParameter);
    core.raycastBrakeInput = Clamp01(-core.rayCastParameter);
    // Little throttle while the car points across the road or the wrong way.
    constexpr float kAcrossDot = 0.4f;
    constexpr float kTurnRoundThrottle = 0.15f;
    if (core.dotDirection <= kAcrossDot && core.waypointStatus != WaypointStatus::startInsideGarage &&
        core.direction > 0)
      core.navigatorThrottleInput = std::min(core.navigatorThrottleInput, kTurnRoundThrottle);
    constexpr float kCreepSpeed = 15;        // km/h
    constexpr float kCreepThrottle = 0.15f;  // more would overshoot such a low target
    if (core.finalTargetSpeed < kCreepSpeed)
      core.navigatorThrottleInput = std::min(core.navigatorThrottleInput, kCreepThrottle);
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

/// Cuts the throttle on wheelspin at low speed.
void QVAI_Main::AI_TractionControl() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  core.slipThrottleReductor = 1;
  if (!Car() || !settings.reduceThrottleWhenSlip) return;
  constexpr float kSlow = 0.2f;  // fraction of the top speed
  if (core.normalizedSpeed >= kSlow) {
    core.wheelMotorTorqueTCSReductor = 1;
    return;
  }
  core.slipThrottleReductor = Car()->SlipThrottleReductor(
      core.wheelMotorTorqueTCSReductor, settings.reduceThrottleWhenSlipDamper, settings.reduceThrottleWhenSlipAmount);
  constexpr float kSlipReduction = 100;
  core.navigatorThrottleInput =
      Lerp(core.navigatorThrottleInput / kSlipReduction, core.navigatorThrottleInput, core.slipThrottleReductor);
}

/// Releases all inputs while the car is airborne.
void QVAI_Main::ZeroGrounded() {
  QVAICore& core = qvaiCore;
  if (core.numWheelGrounded > 0) return;
  for (float* input : {&core.aiSteeringInput, &core.aiThrottleInput, &core.aiBrakeInput, &core.aiHandbrakeInput}) {
    constexpr float kReleaseSteps = 5;
    Ease(*input, 0.0f, core.fixed_time_dt / kReleaseSteps);
    constexpr float kDeadZone = 0.005f;
    if (std::abs(*input) < kDeadZone) *input = 0;
  }
}

}  // namespace vehicle_sim
