// Turbo and boost, and what traction control and ABS take away.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

void QVC_Main::Turbo() {
  turboMotorTorque = turboBoost = 0;
  turboActive = false;
  if (!qvcVS.useTurbo || currentGear <= 0 || throttleInput <= 0) {
    turboSound_ = nullptr;
    return;
  }
  turboMotorTorque = throttleInput * qvcVS.turboMotorTorqueFunction.Evaluate(engineRPM);
  turboActive = turboMotorTorque > 0;
  turboBoost = qvcVS.turboMotorTorque > 0 ? turboMotorTorque / qvcVS.turboMotorTorque : 0;
  if (!qvcVS.turboSoundOn || !goAudioContainer) return;
  AddAudioSource(turboSound_, qvcVS.audioClip_turbo, kit->resources->audioMixerGroupTurbo, true, *goAudioContainer);
  if (!turboSound_) return;
  const float volume = Clamp01(turboBoost) * qvcVS.turboSoundVolume;
  turboSound_->SetVolume(volume);
  turboSound_->SetPitch((1 + 0.2f * Clamp01(volume)) * qvcVS.turboSoundPitch);
}

void QVC_Main::NOS() {
  const bool asked = currentGear > 0 && throttleInput > 0 && nosInput > 0;
  // An empty tank ends the boost until the button is released, and refills only then.
  const bool isEmpty = currentNosConsumption >= qvcVS.nosAmount;
  if (asked) nosExhausted = heldEmpty_ || isEmpty;
  heldEmpty_ = asked && nosExhausted;
  if (!qvcVS.useNOS || !asked || heldEmpty_) {
    nosActive = false;
    nosMotorTorque = 0;
    nosSoundPitch = 0.75f;
    nosSound_ = nullptr;
    if (!qvcVS.useNOS || asked) return;
    restoreNOS |= currentNosConsumption > 0;
    currentNosConsumption = std::max(0.0f, currentNosConsumption - qvcVS.nosAmount * qvcVS.nosRecoverySpeed / 250);
    nosExhausted &= currentNosConsumption > 0;
    return;
  }
  restoreNOS = false;
  nosActive = true;
  const float power = qvcVS.nosMotorTorque, demand = nosInput * power;
  if (nosMotorTorque < demand)
    Damp(nosMotorTorque, demand, qvcVS.nosSmooth, fixed_time_dt);
  else
    nosMotorTorque = demand;
  if (power > 0) currentNosConsumption += qvcVS.nosAmount * 0.01f * nosMotorTorque / power;

  if (!qvcVS.nosSoundOn || !goAudioContainer) return;
  AddAudioSource(nosSound_, qvcVS.audioClip_NOS, kit->resources->audioMixerGroupNOS, true, *goAudioContainer);
  if (!nosSound_) return;
  const float volume = Clamp01(nosInput) * qvcVS.nosSoundVolume;
  Ease(nosSoundPitch, 1.0f, 0.05f * fixed_time_dt);
  nosSound_->SetVolume(volume);
  nosSound_->SetPitch((0.8f + 0.4f * Clamp01(volume)) * qvcVS.nosSoundPitch * nosSoundPitch);
}

void QVC_Main::SetZeroMotorTorque() {
  EachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    wheel.wheelCollider.SetMotorTorque(0);
    if (settings.isMotorTorque) wheel.motorTorqueTCSReductor = 1;
  });
  motorTorqueTCSReductor = 1;
}

// ---- traction control and ABS ----

void QVC_Main::AdjustMotorTorque(float forwardSlip, float& reductor, float tcsDamper, float tcsAmount) const {
  if (absCurrentGear < 0 || forwardSlip == 0 || throttleInput <= 0) {
    reductor = 1;
    return;
  }
  Damp(reductor, 1 - Clamp01(forwardSlip * forwardSlip * throttleInput), tcsDamper, fixed_time_dt);
  reductor = 1 + Clamp01(tcsAmount) * (reductor - 1);
}

void QVC_Main::AdjustBrakeTorque(float forwardSlip, float& reductor) const {
  Damp(reductor, 1 - Clamp01(forwardSlip * forwardSlip * std::max(brakeInput, 0.0f)), qvcVS.absDamper, fixed_time_dt);
  reductor = 1 + Clamp01(qvcVS.absAmount) * (reductor - 1);
}

void QVC_Main::ResetDSPReductor() {
  EachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) { wheel.motorTorqueTCSReductor = 1; });
  motorTorqueTCSReductor = 1;
}

void QVC_Main::ResetABSReductor() {
  EachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) { wheel.brakeTorqueABSReductor = 1; });
  brakeTorqueABSReductor = 1;
}

void QVC_Main::TractionControl() {
  if (!qvcVS.tcsSwitch) return ResetDSPReductor();
  motorTorqueTCSReductor = 1;
  EachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    if (!settings.isMotorTorque) return;
    wheel.wheelCollider.GetGroundHit(wheel.wheelCollider.wheelhit);
    AdjustMotorTorque(wheel.wheelCollider.wheelhit.forwardSlip, wheel.motorTorqueTCSReductor, qvcVS.tcsDamper,
                      qvcVS.tcsAmount);
    motorTorqueTCSReductor *= wheel.motorTorqueTCSReductor;
  });
}

void QVC_Main::ABS() {
  if (qvcVS.isTrailer) return;
  if (!qvcVS.absSwitch) return ResetABSReductor();
  brakeTorqueABSReductor = 1;
  EachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    if (!settings.isBrakeTorque) return;
    wheel.wheelCollider.GetGroundHit(wheel.wheelCollider.wheelhit);
    AdjustBrakeTorque(wheel.wheelCollider.wheelhit.forwardSlip, wheel.brakeTorqueABSReductor);
    brakeTorqueABSReductor *= wheel.brakeTorqueABSReductor;
  });
}

}  // namespace vehicle_sim
