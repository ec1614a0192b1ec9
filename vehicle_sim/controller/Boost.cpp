// Turbo and boost.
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
  PlayTurboSound(turboBoost);
}

void QVC_Main::PlayTurboSound(float level) {
  if (!qvcVS.turboSoundOn) return;
  AddAudioSource(turboSound_, qvcVS.audioClip_turbo, kit->resources->audioMixerGroupTurbo, true, *goAudioContainer);
  if (!turboSound_) return;
  const float volume = Clamp01(level) * qvcVS.turboSoundVolume;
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
  PlayNOSSound(nosInput);
}

void QVC_Main::PlayNOSSound(float level) {
  if (!qvcVS.nosSoundOn) return;
  AddAudioSource(nosSound_, qvcVS.audioClip_NOS, kit->resources->audioMixerGroupNOS, true, *goAudioContainer);
  if (!nosSound_) return;
  const float volume = Clamp01(level) * qvcVS.nosSoundVolume;
  Ease(nosSoundPitch, 1.0f, 0.05f * fixed_time_dt);
  nosSound_->SetVolume(volume);
  nosSound_->SetPitch((0.8f + 0.4f * Clamp01(volume)) * qvcVS.nosSoundPitch * nosSoundPitch);
}

}  // namespace vehicle_sim
