// Gearbox, automatic shift logic, clutch and rev limiter.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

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
  gearChangeLeft_ = qvcVS.gearShiftingDelay * (currentGear == 0 ? 0.5f : 1) * (isDown ? 1 / 3.0f : 1);
  const bool isSilent = qvcVS.minNumWheels == 2 && currentGear == (isDown ? 0 : -1);
  if (!isSilent) PlaySoundAudioGear(isDown);
}

void QVC_Main::HGearChange(int newGear, bool isDown) {
  PlaySoundAudioGear(isDown);
  changingGear = false;
  nextGear = currentGear = std::clamp(newGear, -1, qvcVS.numberOfGears);
}

/// Timers count physics steps, which makes them independent of the frame rate.
void QVC_Main::AdvanceTimers() {
  const auto expires = [step = GetWorld().physicsStep](float& timeLeft) {
    timeLeft -= step;
    return timeLeft <= 0;
  };
  if (changingGear && expires(gearChangeLeft_)) {
    changingGear = false;
    if (currentGear == 0) throttleInput = brakeInput = targetThrottleInput = 0;
    currentGear = pendingGear_;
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
    if (currentGear == 0 && increaseGear && throttleInput > 0.1f) GearShiftUp();
    return;
  }
  // Spinning wheels lower the speeds at which it shifts.
  gearLimitParameter = std::max(totalForwardSlip, 0.0f) * qvcVS.upGearLimitSlipDependence;
  gearLimitVariationBrake = gearLimitVariationThrottle = 1;
  const float shiftScale =
      qvcVS.upGearLimitReductionActive ? 1 - qvcVS.upGearLimitReductionValue * Clamp01(gearLimitParameter) : 1;

  if (currentGear == 0) {
    if (engineRPM <= qvcVS.neutroExitThreshold) return;
    if (brakeInput > 0.1f && rigidSpeed_ms < 3 && CheckGearDn()) GearShiftDn();
    if (throttleInput > 0.1f && CheckGearUp()) GearShiftUp();
  } else if (currentGear < 0) {
    const float limit = shiftScale * qvcVS.gearLimits[0].targetSpeed;
    const bool isCoasting = engineRPM < qvcVS.neutroEnterThreshold &&
                            throttleInput < (qvcVS.minNumWheels == 2 ? 0.005f : 0.5f) && limit > genericSpeed_kph &&
                            CheckGearUp();
    if (isCoasting || (normalizedSpeed < 0.001f && brakeInput > 0.999f)) GearShiftUp();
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
    if (isCoasting || (normalizedSpeed < 0.001f && brakeInput > 0.9f))
      GearShiftDn();
    else if (upshiftSpeed < rigidSpeed_kph && rigidSpeed_kph > 5 && CheckGearUp() && numWheelGrounded > 0)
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
    const float braked = currentGear == 2 ? brakeInput * 0.3f + 0.0007f : brakeInput * 0.4f + 0.001f;
    gearLimitVariationBrake = 1 + qvcVS.gearLimitBrakeIncreaser * braked;
  } else {
    const float offCentre = 0.5f - throttleInput;
    gearLimitVariationThrottle =
        1 + offCentre * 0.0025f * (offCentre >= 0 ? qvcVS.gearLimitTrottleIncreaser : -qvcVS.gearLimitTrottleDecreaser);
  }
}

// ---- clutch and revs ----

/// Only with manual gears may a gear be far too high for the speed: the automatic box has shifted down by then.
static bool IsCoastingByHand(const QVC_Main& car) {
  constexpr float kAssistShare = 0.05f;  // of the gas, which the driving assist may add
  return !car.automaticGear && car.targetThrottleInput < kAssistShare;
}

void QVC_Main::ClutchRelease() {
  constexpr float kThrottleDamper = 0.8f;
  if (changingGear) return Ease(throttleInput, 0.0f, kThrottleDamper * fixed_time_dt);

  const bool isLow = currentGear == 1 || currentGear < 0;
  const auto& first = qvcVS.gearLimits.front();
  if (currentGear == 0 || rigidSpeed_kph == 0) {
    clutchSpeedRatio = targetSpeed = 0;
  } else if (!increaseGear && !isLow) {
    clutchSpeedRatio += 0.05f * fixed_time_dt;
  } else {
    const auto& gear = currentGear > 0 ? qvcVS.gearLimits[static_cast<size_t>(currentGear - 1)] : first;
    targetSpeed = gear.targetSpeed + 5;
    clutchSpeedRatio = rigidSpeed_kph / targetSpeed;
  }

  float throttle = targetThrottleInput;
  if (currentGear != 0 && IsCoastingByHand(*this) && engineRPMTarget < qvcVS.minimumRPM) {  // the driver's left foot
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
  const float target = qvcVS.minimumRPM + (qvcVS.maximumRPM - qvcVS.minimumRPM) * input;
  Ease(engineRPMNeutral, target, (engineRPMNeutral < target ? 0.25f : 0.02f) * fixed_time_dt);
}

/// Adds limiter bounce and idle roughness. Without the latter a car at rest would never cross the rpm threshold that
/// selects reverse.
void QVC_Main::AddRPMOscillationAtLimits() {
  float target = 0;
  if (std::abs(engineRPM - qvcVS.maximumRPM) < 10)
    target = GetWorld().raceRandom.Range(-400.0f, 0.0f);
  else if (std::abs(engineRPM - finalMinimumRPM) < 10)
    target = (GetWorld().raceRandom.Range(-5.0f, 5.0f) + 10 * std::sin(30 * Now())) * 10;
  Ease(rpmOscillationAtLimit, target, fixed_time_dt / 5);
  engineRPM += rpmOscillationAtLimit;
}

void QVC_Main::OverRevs() {
  engineOverRevsTorque = overRevs = 0;
  const float limit = qvcVS.maximumRPM + qvcVS.engineOverRevsTorqueExtraRPM;
  if (!qvcVS.useEngineOverRevsTorque || currentGear == 0 || clutchLiftsStatus >= 0.75f || engineRPM <= limit) return;
  overRevs = 1 - limit / engineRPM;
  engineOverRevsTorque = Square(engineRPM - limit) * motorTorque * qvcVS.engineOverRevsTorqueAmount * 0.001f;
  engineRPM += (limit - engineRPM) * GetWorld().raceRandom.Range(0.1f, 0.9f);
}

void QVC_Main::EngineInertiaTorque() {
  engineInertia = engineInertiaMotorTorque = 0;
  if (!engineRunning || engineShuttingDown || currentGear == 0 || clutchLiftsStatus <= 0) return;
  if (IsCoastingByHand(*this)) return;  // it would push against the brakes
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
  const float ratio = qvcVS.gearLimits[static_cast<size_t>(absCurrentGear)].ratio;
  engineInertiaMotorTorque = torque * ratio * ratio * qvcVS.finalRatio * engineInertia * 10 *
                             Clamp01(FixedDampValue(qvcVS.engineInertiaTorqueDamper)) * (currentGear < 0 ? -1 : 1);
}

void QVC_Main::CheckMinimumRPM() {
  engineRPM = std::max(engineRPM, 0.0f);
  const float deficit = qvcVS.minimumRPM - 50 - engineRPM;
  if (!qvcVS.turnOffEngineAtLowRPM || deficit <= 0) {
    engineLowRevs = false;
    lowRMPTime = 0;
  } else if (!engineLowRevs) {
    engineLowRevs = true;
    lowRMPTime = 0;
  } else {
    lowRMPTime += deficit * GetWorld().physicsStep * 0.1f;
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
