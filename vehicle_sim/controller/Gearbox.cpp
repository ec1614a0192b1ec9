// Gears, clutch and what the engine does between them.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// ---- changes ----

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

/// What takes a while counts physics steps, so that it takes as long at any frame rate.
void QVC_Main::FinishChanges() {
  const float step = GetWorld().physicsStep;
  if (changingGear && (gearChangeLeft_ -= step) <= 0) {
    changingGear = false;
    if (currentGear == 0) throttleInput = brakeInput = targetThrottleInput = 0;
    currentGear = pendingGear_;
  }
  if (engineStarting && (engineStartLeft_ -= step) <= 0) {
    engineRunning = true;
    engineShuttingDown = engineStarting = false;
  }
  if (kinematicLeft_ > 0 && (kinematicLeft_ -= step) <= 0) ReleaseBodies();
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

// ---- the automatic box ----

void QVC_Main::GearBox() {
  if (!engineRunning && automaticGear) {
    if (currentGear > 0 && CheckGearDn()) GearShiftDn();
    if (currentGear < 0 && CheckGearUp()) GearShiftUp();
    return;
  }
  if (qvaiMain && qvaiMain->IsHeldAtStart() && !enableDefaultController) return;
  if (SkipsEngine()) return;
  if (!automaticGear && (enableDefaultController || (qvaiMain && !AIShifts()))) return;
  // Spinning wheels lower the speeds at which it shifts.
  gearLimitParameter = std::max(totalForwardSlip, 0.0f) * qvcVS.upGearLimitSlipDependence;
  gearLimitVariationBrake = gearLimitVariationThrottle = 1;
  const float kept =
      qvcVS.upGearLimitReductionActive ? 1 - qvcVS.upGearLimitReductionValue * Clamp01(gearLimitParameter) : 1;

  if (currentGear == 0) {
    if (engineRPM <= qvcVS.neutroExitThreshold) return;
    if (brakeInput > 0.1f && rigidSpeed_ms < 3 && CheckGearDn()) GearShiftDn();
    if (throttleInput > 0.1f && CheckGearUp()) GearShiftUp();
  } else if (currentGear < 0) {
    const float limit = kept * qvcVS.gearLimits[0].targetSpeed;
    const bool rolls = engineRPM < qvcVS.neutroEnterThreshold &&
                       throttleInput < (qvcVS.minNumWheels == 2 ? 0.005f : 0.5f) && limit > genericSpeed_kph &&
                       CheckGearUp();
    if (rolls || (normalizedSpeed < 0.001f && brakeInput > 0.999f)) GearShiftUp();
  } else {
    ShiftForwardGears(kept);
  }
}

/// `kept`: the share of their speeds at which the gears change.
void QVC_Main::ShiftForwardGears(float kept) {
  absCurrentGear = currentGear - 1;
  const auto gear = static_cast<size_t>(currentGear);
  float up = kept * (gear < qvcVS.gearLimits.size() ? qvcVS.gearLimits[gear].targetSpeed : qvcVS.maximumSpeed_kph);
  float down = kept * qvcVS.gearLimits[gear - 1].targetSpeed;
  const bool lowRevs = engineRPM < qvcVS.neutroEnterThreshold;
  if (currentGear == 1) {
    const bool rolls = lowRevs && throttleInput < 0.5f && down > rigidSpeed_kph && CheckGearDn();
    if (rolls || (normalizedSpeed < 0.001f && brakeInput > 0.9f))
      GearShiftDn();
    else if (up < rigidSpeed_kph && rigidSpeed_kph > 5 && CheckGearUp() && numWheelGrounded > 0)
      GearShiftUp();
    return;
  }
  GearLimitModifier();
  const float variation = gearLimitVariationBrake * gearLimitVariationThrottle;
  up = up * variation * kept;
  down = down * variation * kept;
  // Wheels that lock pull the revs down, too, but at that speed the lower gear would only keep them locked.
  const bool lowerGearFits = qvcVS.gearLimits[gear - 2].maxSpeed > rigidSpeed_kph;
  if (up < rigidSpeed_kph && CheckGearUp() && numWheelGrounded > 0)
    GearShiftUp();
  else if ((down > rigidSpeed_kph && CheckGearDn()) || (lowRevs && lowerGearFits))
    GearShiftDn();
}

void QVC_Main::GearLimitModifier() {
  gearLimitVariationBrake = gearLimitVariationThrottle = 1;
  if (!qvcVS.gearLimitModifierActive) return;
  if (brakeInput > 0) {
    const float braked = currentGear == 2 ? brakeInput * 0.3f + 0.0007f : brakeInput * 0.4f + 0.001f;
    gearLimitVariationBrake = 1 + qvcVS.gearLimitBrakeIncreaser * braked;
  } else {
    const float from = 0.5f - throttleInput;
    gearLimitVariationThrottle =
        1 + from * 0.0025f * (from >= 0 ? qvcVS.gearLimitTrottleIncreaser : -qvcVS.gearLimitTrottleDecreaser);
  }
}

// ---- clutch and revs ----

void QVC_Main::ClutchRelease() {
  constexpr float kFoot = 0.8f;  // damper of the throttle
  if (changingGear) return Ease(throttleInput, 0.0f, kFoot * fixed_time_dt);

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

  float asked = targetThrottleInput;
  if (currentGear != 0 && clutchLiftsStatus > 0) {
    const float start = qvcVS.clutchLiftsClutchStart * (automaticGear ? 1 : targetThrottleInput);
    clutchLiftsStatus = 1 - Lerp(start, 1.0f, clutchSpeedRatio);
    if (isLow) asked = std::min(asked, Lerp(qvcVS.clutchLiftsThrottleStart, 1.0f, engineRPMNormalized));
  } else {
    // An engine that the wheels pull below idle would give no torque and never recover: the clutch opens again.
    clutchLiftsStatus = currentGear != 0 && engineRPM < qvcVS.minimumRPM ? 1 : 0;
    clutchSpeedRatio = 0;
  }
  Damp(throttleInput, asked, kFoot, fixed_time_dt);
}

void QVC_Main::GearFactor() {
  absCurrentGear = std::abs(currentGear) - 1;
  const size_t next = static_cast<size_t>(absCurrentGear + 1);
  currentTargetSpeed = absCurrentGear < 0 ? 0 : qvcVS.gearLimits[static_cast<size_t>(absCurrentGear)].targetSpeed;
  nextTargetSpeed = next < qvcVS.gearLimits.size() ? qvcVS.gearLimits[next].targetSpeed : qvcVS.maximumSpeed_kph;
  const float band = nextTargetSpeed - currentTargetSpeed;
  gearFactor = band != 0 ? (genericSpeed_kph - currentTargetSpeed) / band : 0;
}

void QVC_Main::RevsAtNeutral(float input) {
  const float goal = qvcVS.minimumRPM + (qvcVS.maximumRPM - qvcVS.minimumRPM) * input;
  Ease(engineRPMNeutral, goal, (engineRPMNeutral < goal ? 0.25f : 0.02f) * fixed_time_dt);
}

/// The limiter stutters. And idling isn't even: without that a car at rest would never leave neutral on the brake.
void QVC_Main::AddRPMOscillationAtLimits() {
  float goal = 0;
  if (std::abs(engineRPM - qvcVS.maximumRPM) < 10)
    goal = GetWorld().raceRandom.Range(-400.0f, 0.0f);
  else if (std::abs(engineRPM - finalMinimumRPM) < 10)
    goal = (GetWorld().raceRandom.Range(-5.0f, 5.0f) + 10 * std::sin(30 * Now())) * 10;
  Ease(rpmOscillationAtLimit, goal, fixed_time_dt / 5);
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
  const float lack = qvcVS.minimumRPM - 50 - engineRPM;
  if (!qvcVS.turnOffEngineAtLowRPM || lack <= 0) {
    engineLowRevs = false;
    lowRMPTime = 0;
  } else if (!engineLowRevs) {
    engineLowRevs = true;
    lowRMPTime = 0;
  } else {
    lowRMPTime += lack * GetWorld().physicsStep * 0.1f;
    if (lowRMPTime > qvcVS.turnOffEngineAtLowRPMThreshold) engineShuttingDown = true;
  }
}

void QVC_Main::PlaySoundAudioGear(bool isDown) {
  if (!qvcVS.gearShiftingSoundOn) return;
  const std::string& clip = isInteriorVehicleSound
                                ? (isDown ? qvcVS.audioClipGearShiftingIntDown : qvcVS.audioClipGearShiftingIntUp)
                                : (isDown ? qvcVS.audioClipGearShiftingExtDown : qvcVS.audioClipGearShiftingExtUp);
  if (!AddAudioSource(gearSound_, clip, kit->resources->audioMixerGroupGearShifting, false, *goAudioContainer)) return;
  gearSound_->SetPitch(qvcVS.gearShiftingSoundPitch);
  gearSound_->SetVolume(qvcVS.gearShiftingSoundVolume);
}

}  // namespace vehicle_sim
