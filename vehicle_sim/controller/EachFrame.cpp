// The per-frame update: input handling, engine start and stop, and purely visual animation.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// Runs one frame. The order matters in places: time_dt must be set before Controller, whose
// damping uses it, and CalculateInternalBounciness must come before UpdateSteering, which reads
// the camera shake.
void QVC_Main::Frame() {
  // While the game is paused the inputs and moving parts keep their last state, and time_dt is 0
  // for anything that still reads it.
  if (GetWorld().timeScale == 0) {
    StopAllSounds();
    time_dt = 0;
    return;
  }
  time_dt = StepFactor(GetWorld().Delta());
  Controller();
  CaptureExtraButtons();
  CheckSprungMass();
  UpdateCulling();
  UpdateLights();
  UpdateTurnLights();
  UpdateSounds();
  UpdateNeedles();
  UpdateCOMPositions();
  CalculateInternalBounciness();
  if (trSteeringWheel) UpdateSteering();
  if (qvcVS.useFuelConsumption) UpdateFuelConsumption();
  if (qvcVS.useEngineHeat) UpdateEngineTemperature();
  if (qvcVS.updateFromMainScript) UpdateBones();
  UpdateCrankshaft();
  if (qvcVS.enableVehicleDeformation) ReapirVehicle();
  if (qvcCanvasSceneManager) qvcCanvasSceneManager->ShowPanel(QVC_CanvasSceneManager::TiresDisplay, qvcVS.tireSystem);
  UpdateDriverColliderStatus();
  if (qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::Off)
    if (Joint* joint = DriverJoint()) joint->SetConnectedAnchor(driverConfigurableJointConnectedAnchor);
}

// Shifts by keyboard. This applies with the default controller, or with a qvaiMain that leaves the
// gears alone, and only if automaticGear is off. With both keys in one frame the car shifts down
// first, then up.
void QVC_Main::AfterFrame() {
  if (automaticGear || !qvcCanvasSceneManager || (!enableDefaultController && (!qvaiMain || AIShifts()))) return;
  const auto* devices = GetWorld().FindService<VehicleDevices>();
  const KeyboardKeys& keys = qvcCanvasSceneManager->settings->kb;
  if (devices && devices->WentDown(keys.ShiftGearDown)) GearShiftDn();
  if (devices && devices->WentDown(keys.ShiftGearUp)) GearShiftUp();
}

// ---- inputs ----

void QVC_Main::Controller() {
  if (!enableDefaultController || qvcVS.isTrailer) return;
  // Cleared first, so an input that CaptureUserInputs doesn't write counts as released.
  steerInputMN = throttleInputMN = brakeInputMN = handbrakeMN = 0;
  CaptureUserInputs(steerInputMN, throttleInputMN, brakeInputMN, handbrakeMN);
  // The pointer position is taken directly, without damping.
  if (qvcCanvasSceneManager && qvcCanvasSceneManager->qvc_controller == QVC_Controller::MousePointer)
    dampedSteerInputMN = steerInputMN;
  else
    SteeringDamper(dampedSteerInputMN, steerInputMN);
  ApplySteeringInputToVehicle(dampedSteerInputMN);
  ApplyThrottleAndBrakeInputToVehicle(throttleInputMN, brakeInputMN, handbrakeMN);
}

// Moves value towards newValue, with one damper for steering further out and another for coming
// back. Only the magnitudes decide: 0.5 to -0.8 counts as further out, 0.5 to -0.3 as coming back.
// Once the rest is below kInputSnap the target is taken exactly.
void QVC_Main::SteeringDamper(float& value, float newValue) const {
  if (qvcVS.manualSteeringDamperActive) {
    const bool isIncreasing = std::abs(newValue) > std::abs(value);
    Damp(value, newValue, isIncreasing ? qvcVS.manualSteeringDamperValue : qvcVS.manualSteeringReturnDamperValue,
         time_dt);
    if (std::abs(value - newValue) >= kInputSnap) return;
  }
  value = newValue;
}

void QVC_Main::ApplySteeringInputToVehicle(float steer) {
  steerInput = steer;
  // The buttons override the axis, and right wins if both are pressed. The damped value is left
  // alone, so it applies again after release.
  if (qvcVS.leftPressed) steerInput = -1;
  if (qvcVS.rightPressed) steerInput = 1;
}

void QVC_Main::ApplyThrottleAndBrakeInputToVehicle(float throttle, float brake, float handbrake) {
  if (qvc_wheels.empty() || !qvc_wheels.front()) return;
  // The working copy that AfterFrame checks. With the default controller off, the AI can ask for
  // automatic gears whatever the setting says.
  automaticGear = qvcVS.automaticGear || (!enableDefaultController && AIShifts());
  targetThrottleInput = engineRunning ? Clamp01(throttle) : 0;
  if (qvcVS.throttlePressed) targetThrottleInput = 1;

  const float half = 0.5f * time_dt;
  const bool usesPointer =
      qvcCanvasSceneManager && qvcCanvasSceneManager->qvc_controller == QVC_Controller::MousePointer;
  brake = qvcVS.brakePressed ? 1 : Clamp01(brake);
  // Releasing acts at once and pressing is eased: 0.8 to 0.3 jumps, 0.3 to 0.8 takes several
  // frames. The button and the pointer jump both ways.
  if (qvcVS.brakePressed || usesPointer || brake < brakeInput)
    brakeInput = brake;
  else
    Ease(brakeInput, brake, half / 2);
  constexpr float kReleased = 0.01f;
  if (brakeInput < kReleased && !usesPointer) brakeInput = 0;
  Ease(handbrakeInput, qvcVS.handbrakePressed ? 1 : Clamp01(handbrake), half);
}

// ---- engine ----

void QVC_Main::ToggleEngine() {
  if (!IsPlayerCar()) return;
  if (!engineRunning)
    StartEngine();
  else if (!engineShuttingDown)
    StopEngine();
}

void QVC_Main::StopEngine() {
  // Only marks the engine as shutting down; engineRunning is left as it is.
  engineShuttingDown = true;
  engineLowRevs = false;
}

void QVC_Main::StartEngine() {
  if (engineRunning || engineStarting) return;
  engineStarting = true;
  // Remains 0 if no audio source can be had, so a silent start has no clip to wait for.
  engineStartLeft_ = 0;
  const QVC_EngineSound& sound = qvcVS.qvc_engineSound;
  if (!AddAudioSource(startSound_, sound.audioClip_Engine_start, kit->resources->audioMixerGroupEngine, false,
                      *goAudioContainer))
    return;
  startSound_->SetVolume(sound.volumeEngineStart);
  startSound_->SetPitch(sound.pitchEngineStart);
  constexpr float kClipTail = 1.25f;  // s of the starter clip that play after the engine has caught
  // A clip of 3 s gives 1.75 s.
  engineStartLeft_ = GetWorld().Get<VehicleAudio>().ClipLength(sound.audioClip_Engine_start) - kClipTail;
}

// ---- vibration and rotating parts ----

void QVC_Main::CalculateInternalBounciness() {
  // Cleared before the early return, so no old shake lingers once the effects are off or the
  // camera is far away. That return also rules out dividing by zero steered wheels below.
  shakeCameraBounciness = shakeAvatarBounciness = 0;
  const bool avatar = qvcVS.avatarShakeActive && camDistance < qvcVS.avatarShakeCullingDistance;
  const bool camera = qvcVS.useInternalBouncinessForces;
  if (qvcVS.isTrailer || numWheelSteer == 0 || (!avatar && !camera)) return;
  const PhysicsRules& rules = GetWorld().Get<engine::Physics>().Rules();
  constexpr float kSmoothGround = 0.1f;  // shakes a little, too
  constexpr float kEngineShake = 10;
  constexpr float kAvatarGain = 100;
  float shake = 0;
  float amplified = 0;
  ForEachWheel([&](const QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    if (!settings.isSteer) return;
    const float bounce = wheel.qvc_groundMaterial ? rules.Material(wheel.qvc_groundMaterial->physicMaterial).bounce : 0;
    // A bounce of 0.3 adds 0.7, and ground without a material still adds 0.1.
    shake += 2 * bounce + kSmoothGround;
    if (qvcVS.tireSystem && qvcVS.useBouncinessAmplifier)
      amplified += std::max(wheel.currentBouncinessAmplifier - 1, 0.0f);
  });
  // Averages over the steered wheels. Two of them on smooth ground with a gain of 0.5 give 0.2 *
  // 0.5 / 2 = 0.05.
  const auto count = static_cast<float>(numWheelSteer);
  const float engine = engineRPMNormalized * kEngineShake;
  if (camera)
    shakeCameraBounciness =
        (shake * qvcVS.groundShakeCameraBounciness + amplified) / count + engine * qvcVS.engineShakeCameraBounciness;
  if (avatar)
    shakeAvatarBounciness = (shake * qvcVS.groundShakeAvatarBounciness * kAvatarGain + amplified) / count +
                            engine * qvcVS.engineShakeAvatarBounciness;
}

void QVC_Main::UpdateSteering() {
  if (qvcVS.isTrailer || qvc_wheels.empty() || !qvc_wheels.front()) return;
  if (qvcVS.useSteeringShake && numWheelGrounded > 2) {
    Random& random = GetWorld().random;
    // Contains the camera shake, which is 0 unless useInternalBouncinessForces is on, so the
    // steering wheel is still without it.
    const float amplitude = random.Range(1.0f, 2.0f) * normalizedSpeed * qvcVS.wheelShakeAmount * shakeCameraBounciness;
    Damp(currentWheelShake_, random.Range(-amplitude, amplitude), qvcVS.smoothWheelShake, fixed_time_dt);
  } else {
    currentWheelShake_ = 0;
  }
  if (qvcVS.minNumWheels == 2) return;
  const float angle = currentWheelShake_ + qvcVS.steeringWheelAngleOffset -
                      2 * kPi * qvcVS.steeringWheelAngleMultiplier * GetSteerAngle();
  // Built from the start rotation each time, so rounding errors don't add up over the frames.
  trSteeringWheel->SetLocalRotation(steeringWheelStartRot_ * Quat::AxisAngle(AxisOf(qvcVS.steeringWheelAxis), angle));
}

void QVC_Main::UpdateBones() {
  if (camDistance >= qvcVS.bonesCullingDistance) return;
  for (VehicleBone* bone : bones_) bone->UpdateBone();
}

void QVC_Main::ReapirVehicle() {
  if (auto* bodywork = GetObject().Get<VehicleBodywork>()) bodywork->RepairVehicle(GetWorld().Delta());
}

void QVC_Main::UpdateCrankshaft() {
  if (crankshaft.empty() || camDistance >= qvcVS.bonesCullingDistance) return;
  float rpm = 0;
  ForEachWheel([&](const QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    if (settings.isMotorTorque) rpm += wheel.wheelCollider.rpm();
  });
  // The average speed of the driven wheels, not the engine's revs. The max avoids dividing by zero
  // when no wheel is driven.
  rpm /= static_cast<float>(std::max(numWheelMotorTorque, 1));
  for (QVC_Crankshaft& part : crankshaft) {
    if (!part.model) continue;
    // Wrapping keeps the angle small, as a float would lose precision in a long drive. The sign
    // survives, so parts turn backwards in reverse.
    part.visualRotation = std::fmod(part.visualRotation + rpm * kDegreesPerRpmSecond * GetWorld().Delta(), kFullTurn);
    const Vec3 axis = AxisOf(part.axysRotation);
    // A part with a bone gets its angle through the bone; others are turned directly from their
    // original rotation.
    if (auto* bone = part.model->Get<VehicleBone>())
      bone->SetAxisRotation(axis * part.visualRotation);
    else
      part.model->SetLocalRotation(part.originalRotation * Quat::AxisAngle(axis, part.visualRotation));
  }
}

Vec3 AxisOf(SteeringWheelAxis axis) {
  switch (axis) {
    case SteeringWheelAxis::Axis_X: return Vec3::kRight;
    case SteeringWheelAxis::Axis_Y: return Vec3::kUp;
    // Covers Axis_Z and any value outside the enumeration.
    default: return Vec3::kForward;
  }
}

}  // namespace vehicle_sim
