// Gearbox, automatic shift logic, clutch and rev limiter.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

constexpr float kPressed = 0.1f;   // travel from which a pedal counts as pressed
constexpr float kAtRest = 0.001f;  // fraction of the top speed

// ---- gear changes ----

void QVC_Main::GearShiftUp() {
  if (changingGear || currentGear >= qvcVS.numberOfGears) return;
  if (automaticGear && clutchLiftsStatus > 0 && currentGear >= 0) return;
  if (qvaiMain && (qvaiMain->IsHeldAtStart() || qvaiMain->IsInPitStop())) return;
  lastGearShiftUpTime = Now();
  increaseGear = true;
  ChangeGear(currentGear + 1, false);
}

void QVC_Main::GearShiftDn() {
  if (changingGear || currentGear < 0) return;
  if (qvaiMain && (qvaiMain->IsHeldAtStart() || qvaiMain->IsInPitStop() || qvaiMain->HasFinishedPitStop())) return;
  lastGearShiftDnTime = Now();
  increaseGear = false;
  ChangeGear(currentGear - 1, true);
}

void QVC_Main::ChangeGear(int newGear, bool isDown) {
  nextGear = pendingGear_ = newGear;
  changingGear = true;
  clutchLiftsStatus = 1;
  clutchSpeedRatio = 0;
  constexpr float kFromNeutral = 0.5f;  // fractions of the delay
  constexpr float kDown = 1 / 3.0f;
  gearChangeLeft_ = qvcVS.gearShiftingDelay * (currentGear == 0 ? kFromNeutral : 1) * (isDown ? kDown : 1);
  const bool isSilent = qvcVS.minNumWheels == 2 && currentGear == (isDown ? 0 : -1);
  if (!isSilent) PlaySoundAudioGear(isDown);
}

void QVC_Main::HGearChange(int newGear, bool isDown) {
  PlaySoundAudioGear(isDown);
  changingGear = false;
  timeInGear_ = 0;
  nextGear = currentGear = std::clamp(newGear, -1, qvcVS.numberOfGears);
}

/// Timers count physics steps, which makes them independent of the frame rate.
void QVC_Main::AdvanceTimers() {
  const float step = GetWorld().physicsStep;
  const auto expires = [step](float& timeLeft) {
    timeLeft -= step;
    return timeLeft <= 0;
  };
  timeInGear_ += step;
  if (changingGear && expires(gearChangeLeft_)) {
    changingGear = false;
    if (currentGear == 0) throttleInput = brakeInput = targetThrottleInput = 0;
    currentGear = pendingGear_;
    timeInGear_ = 0;
  }
  if (engineStarting && expires(engineStartLeft_)) {
    engineRunning = true;
    engineShuttingDown = engineStarting = false;
  }
  if (kinematicLeft_ > 0 && expires(kinematicLeft_)) ReleaseBodies();
  UpdateTorqueCurves();
}

bool QVC_Main::CheckGearUp() const {
  return Now() > lastGearShiftUpTime + gearMinimumChangeTimeDir &&
         Now() > lastGearShiftDnTime + gearMinimumChangeTimeInv;
}

bool QVC_Main::CheckGearDn() const {
  return Now() > lastGearShiftDnTime + gearMinimumChangeTimeDir &&
         Now() > lastGearShiftUpTime + gearMinimumChangeTimeInv;
}

// ---- automatic transmission ----

void QVC_Main::GearBox() {
  if (!engineRunning && automaticGear) {
    if (currentGear > 0 && CheckGearDn()) GearShiftDn();
    if (currentGear < 0 && CheckGearUp()) GearShiftUp();
    return;
  }
  if (qvaiMain && qvaiMain->IsHeldAtStart() && !enableDefaultController) return;
  if (SkipsEngine()) return;
  if (!automaticGear && (enableDefaultController || (qvaiMain && !AIShifts()))) {
    // Only a driver who shifted down into neutral wants to stay there. After a reset or at the start, gas is enough.
    if (currentGear == 0 && increaseGear && throttleInput > kPressed) GearShiftUp();
    return;
  }
  // Spinning wheels lower the speeds at which it shifts.
  gearLimitParameter = std::max(totalForwardSlip, 0.0f) * qvcVS.upGearLimitSlipDependence;
  gearLimitVariationBrake = gearLimitVariationThrottle = 1;
  const float shiftScale =
      qvcVS.upGearLimitReductionActive ? 1 - qvcVS.upGearLimitReductionValue * Clamp01(gearLimitParameter) : 1;

  if (currentGear == 0) {
    if (engineRPM <= qvcVS.neutroExitThreshold) return;
    constexpr float kMaxSpeedToReverse = 3;  // m/s
    if (brakeInput > kPressed && rigidSpeed_ms < kMaxSpeedToReverse && CheckGearDn()) GearShiftDn();
    if (throttleInput > kPressed && CheckGearUp()) GearShiftUp();
  } else if (currentGear < 0) {
    const float limit = shiftScale * qvcVS.gearLimits[0].targetSpeed;
    const float coastingThrottle = qvcVS.minNumWheels == 2 ? 0.005f : 0.5f;
    const bool isCoasting = engineRPM < qvcVS.neutroEnterThreshold && throttleInput < coastingThrottle &&
                            limit > genericSpeed_kph && CheckGearUp();
    constexpr float kFullBrake = 0.999f;
    if (isCoasting || (normalizedSpeed < kAtRest && brakeInput > kFullBrake)) GearShiftUp();
  } else {
    ShiftForwardGears(shiftScale);
  }
}

/// `shiftScale` scales the speeds at which the gears change.
void QVC_Main::ShiftForwardGears(float shiftScale) {
  absCurrentGear = currentGear - 1;
  const auto gear = static_cast<size_t>(currentGear);
  float upshiftSpeed =
      shiftScale * (gear < qvcVS.gearLimits.size() ? qvcVS.gearLimits[gear].targetSpeed : qvcVS.maximumSpeed_kph);
  float downshiftSpeed = shiftScale * qvcVS.gearLimits[gear - 1].targetSpeed;
  const bool lowRevs = engineRPM < qvcVS.neutroEnterThreshold;
  if (currentGear == 1) {
    constexpr float kWalkingPace = 5;  // km/h; a tap of the gas follows
    const float slow = brakeInput > 0 ? downshiftSpeed : kWalkingPace;
    const bool isCoasting = lowRevs && throttleInput < 0.5f && rigidSpeed_kph < slow && CheckGearDn();
    constexpr float kFirmBrake = 0.9f;
    if (isCoasting || (normalizedSpeed < kAtRest && brakeInput > kFirmBrake))
      GearShiftDn();
    else if (upshiftSpeed < rigidSpeed_kph && rigidSpeed_kph > kWalkingPace && CheckGearUp() && numWheelGrounded > 0)
      GearShiftUp();
    return;
  }
  GearLimitModifier();
  const float variation = gearLimitVariationBrake * gearLimitVariationThrottle;
  upshiftSpeed = upshiftSpeed * variation * shiftScale;
  downshiftSpeed = downshiftSpeed * variation * shiftScale;
  // The two speeds are apart, or a car that holds such a speed would shift up and down for ever.
  constexpr float kGapFraction = 0.04f;
  constexpr float kSmallestGap = 10;  // km/h; in low gears a tap of the gas is worth several
  downshiftSpeed -= std::max(downshiftSpeed * kGapFraction, kSmallestGap);
  if (upshiftSpeed < rigidSpeed_kph && CheckGearUp() && numWheelGrounded > 0)
    GearShiftUp();
  else if (downshiftSpeed > rigidSpeed_kph && (CheckGearDn() || lowRevs))
    GearShiftDn();
}

void QVC_Main::GearLimitModifier() {
  gearLimitVariationBrake = gearLimitVariationThrottle = 1;
  if (!qvcVS.gearLimitModifierActive) return;
  if (brakeInput > 0) {
    // Braking shifts down earlier, but out of second gear less so.
    const float braked = currentGear == 2 ? brakeInput * 0.3f + 0.0007f : brakeInput * 0.4f + 0.001f;
    gearLimitVariationBrake = 1 + qvcVS.gearLimitBrakeIncreaser * braked;
  } else {
    constexpr float kThrottleWeight = 0.0025f;
    const float offCentre = 0.5f - throttleInput;
    gearLimitVariationThrottle =
        1 + offCentre * kThrottleWeight *
                (offCentre >= 0 ? qvcVS.gearLimitTrottleIncreaser : -qvcVS.gearLimitTrottleDecreaser);
  }
}

// ---- clutch and revs ----

static bool IsCoasting(const QVC_Main& car) {
  constexpr float kAssistShare = 0.05f;  // of the gas, which the driving assist may add
  return car.targetThrottleInput < kAssistShare;
}

void QVC_Main::ClutchRelease() {
  constexpr float kThrottleCut = 0.8f;  // per step, during a change
  constexpr float kThrottleDamper = 0.8f;
  constexpr float kReleaseRate = 0.05f;  // per step, after a downshift
  constexpr float kReleaseMargin = 5;    // km/h above the gear's speed, where the clutch is closed
  if (changingGear) return Ease(throttleInput, 0.0f, kThrottleCut * fixed_time_dt);

  const bool isLow = currentGear == 1 || currentGear < 0;
  const auto& first = qvcVS.gearLimits.front();
  if (currentGear == 0 || rigidSpeed_kph == 0) {
    clutchSpeedRatio = targetSpeed = 0;
  } else if (!increaseGear && !isLow) {
    clutchSpeedRatio += kReleaseRate * fixed_time_dt;
  } else {
    const auto& gear = currentGear > 0 ? qvcVS.gearLimits[static_cast<size_t>(currentGear - 1)] : first;
    targetSpeed = gear.targetSpeed + kReleaseMargin;
    clutchSpeedRatio = rigidSpeed_kph / targetSpeed;
  }

  // Without gas, the idling engine would push on a car that is too slow for its gear, so the clutch opens: with manual
  // gears at once, as by the driver's left foot. The automatic box waits, because a racing driver is soon back on the
  // gas, and lets the car creep in first gear and reverse.
  constexpr float kAutomaticDelay = 2;  // s
  const bool isTooSlow =
      currentGear != 0 && !(automaticGear && isLow) && IsCoasting(*this) && engineRPMTarget < qvcVS.minimumRPM;
  timeTooSlow_ = isTooSlow ? timeTooSlow_ + GetWorld().physicsStep : 0;

  float throttle = targetThrottleInput;
  if (isTooSlow && (!automaticGear || timeTooSlow_ > kAutomaticDelay)) {
    clutchLiftsStatus = 1;
    clutchSpeedRatio = 0;
  } else if (currentGear != 0 && clutchLiftsStatus > 0) {
    const float start = qvcVS.clutchLiftsClutchStart * (automaticGear ? 1 : targetThrottleInput);
    clutchLiftsStatus = 1 - Lerp(start, 1.0f, clutchSpeedRatio);
    if (isLow) throttle = std::min(throttle, Lerp(qvcVS.clutchLiftsThrottleStart, 1.0f, engineRPMNormalized));
  } else {
    // An engine that the wheels pull below idle would give no torque and never recover: the clutch opens again.
    clutchLiftsStatus = currentGear != 0 && engineRPM < qvcVS.minimumRPM ? 1 : 0;
    clutchSpeedRatio = 0;
  }
  Damp(throttleInput, throttle, kThrottleDamper, fixed_time_dt);
}

void QVC_Main::GearFactor() {
  absCurrentGear = std::abs(currentGear) - 1;
  const size_t next = static_cast<size_t>(absCurrentGear + 1);
  currentTargetSpeed = absCurrentGear < 0 ? 0 : qvcVS.gearLimits[static_cast<size_t>(absCurrentGear)].targetSpeed;
  nextTargetSpeed = next < qvcVS.gearLimits.size() ? qvcVS.gearLimits[next].targetSpeed : qvcVS.maximumSpeed_kph;
  const float band = nextTargetSpeed - currentTargetSpeed;
  gearFactor = band != 0 ? (genericSpeed_kph - currentTargetSpeed) / band : 0;
  const float boundary = qvcVS.rpmRangeBoundary;
  const float start = qvcVS.maximumSpeed_kph > 0 ? currentTargetSpeed / qvcVS.maximumSpeed_kph : 0;
  engineRPMTarget = qvcVS.minimumRPM + qvcVS.maximumRPM * (gearFactor * (start + boundary * (1 - start)) +
                                                           (1 - gearFactor) * boundary * start);
}

void QVC_Main::RevsAtNeutral(float input) {
  constexpr float kRiseRate = 0.25f;  // per step
  constexpr float kFallRate = 0.02f;
  const float target = qvcVS.minimumRPM + (qvcVS.maximumRPM - qvcVS.minimumRPM) * input;
  Ease(engineRPMNeutral, target, (engineRPMNeutral < target ? kRiseRate : kFallRate) * fixed_time_dt);
}

/// Adds limiter bounce and idle roughness. Without the latter a car at rest would never cross the rpm threshold that
/// selects reverse.
void QVC_Main::AddRPMOscillationAtLimits() {
  constexpr float kAtLimit = 10;   // rpm from it
  constexpr float kMaxDrop = 400;  // rpm
  constexpr float kSmoothing = 5;  // steps
  float target = 0;
  if (std::abs(engineRPM - qvcVS.maximumRPM) < kAtLimit)
    target = GetWorld().raceRandom.Range(-kMaxDrop, 0.0f);
  else if (std::abs(engineRPM - finalMinimumRPM) < kAtLimit)  // a swing of 100 rpm, with 50 rpm of noise
    target = (GetWorld().raceRandom.Range(-5.0f, 5.0f) + 10 * std::sin(30 * Now())) * 10;
  Ease(rpmOscillationAtLimit, target, fixed_time_dt / kSmoothing);
  engineRPM += rpmOscillationAtLimit;
}

void QVC_Main::OverRevs() {
  engineOverRevsTorque = overRevs = 0;
  constexpr float kMostlyOpen = 0.75f;
  constexpr float kTorquePerRpm2 = 0.001f;  // fraction of the engine's
  const float limit = qvcVS.maximumRPM + qvcVS.engineOverRevsTorqueExtraRPM;
  if (!qvcVS.useEngineOverRevsTorque || currentGear == 0 || clutchLiftsStatus >= kMostlyOpen || engineRPM <= limit)
    return;
  overRevs = 1 - limit / engineRPM;
  engineOverRevsTorque = Square(engineRPM - limit) * motorTorque * qvcVS.engineOverRevsTorqueAmount * kTorquePerRpm2;
  engineRPM += (limit - engineRPM) * GetWorld().raceRandom.Range(0.1f, 0.9f);  // an uneven cut
}

void QVC_Main::EngineInertiaTorque() {
  engineInertia = engineInertiaMotorTorque = 0;
  if (!engineRunning || engineShuttingDown || currentGear == 0 || clutchLiftsStatus <= 0) return;
  if (!automaticGear && IsCoasting(*this)) return;  // it would push against the brakes
  float torque = 0;
  if (engineRPM <= qvcVS.minimumRPM) {
    if (!qvcVS.inertiaFromLowRevs) return;
    engineInertia = Square((qvcVS.minimumRPM - engineRPM) / qvcVS.minimumRPM) * qvcVS.inertiaFromLowRevsFraction;
    torque = motorTorque;
  } else {
    if (!qvcVS.useEngineInertiaTorque) return;
    engineInertia = (engineRPM - engineRPMTarget) / qvcVS.maximumRPM;
    torque = evaluatedRevsMotorTorque * qvcVS.engineInertiaTorqueMaximumPositive;
  }
  if (engineInertia <= 0) return;
  // By hand a gear can be so high that the clutch slips on and on, but a flywheel gives its energy only once.
  constexpr float kFlywheelTime = 1;  // s
  const bool isForPullingAway = automaticGear || currentGear <= 1;
  const float flywheelLeft = isForPullingAway ? 1 : Clamp01(1 - timeInGear_ / kFlywheelTime);
  constexpr float kInertiaGain = 10;
  const float ratio = qvcVS.gearLimits[static_cast<size_t>(absCurrentGear)].ratio;
  engineInertiaMotorTorque = torque * ratio * ratio * qvcVS.finalRatio * engineInertia * kInertiaGain * flywheelLeft *
                             Clamp01(FixedDampValue(qvcVS.engineInertiaTorqueDamper)) * (currentGear < 0 ? -1 : 1);
}

void QVC_Main::CheckMinimumRPM() {
  constexpr float kTolerance = 50;  // rpm below idle
  constexpr float kTensOfRpm = 0.1f;
  engineRPM = std::max(engineRPM, 0.0f);
  const float deficit = qvcVS.minimumRPM - kTolerance - engineRPM;
  if (!qvcVS.turnOffEngineAtLowRPM || deficit <= 0) {
    engineLowRevs = false;
    lowRMPTime = 0;
  } else if (!engineLowRevs) {
    engineLowRevs = true;
    lowRMPTime = 0;
  } else {
    lowRMPTime += deficit * GetWorld().physicsStep * kTensOfRpm;
    if (lowRMPTime > qvcVS.turnOffEngineAtLowRPMThreshold) engineShuttingDown = true;
  }
}

void QVC_Main::PlaySoundAudioGear(bool isDown) {
  if (!qvcVS.gearShiftingSoundOn) return;
  const std::string& interior = isDown ? qvcVS.audioClipGearShiftingIntDown : qvcVS.audioClipGearShiftingIntUp;
  const std::string& exterior = isDown ? qvcVS.audioClipGearShiftingExtDown : qvcVS.audioClipGearShiftingExtUp;
  const std::string& clip = isInteriorVehicleSound ? interior : exterior;
  if (!AddAudioSource(gearSound_, clip, kit->resources->audioMixerGroupGearShifting, false, *goAudioContainer)) return;
  gearSound_->SetPitch(qvcVS.gearShiftingSoundPitch);
  gearSound_->SetVolume(qvcVS.gearShiftingSoundVolume);
}

}  // namespace vehicle_sim
