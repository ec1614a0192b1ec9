// Turbocharger and nitrous (NOS) boost.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// At a recovery speed of 1, a tank with a nosAmount of 5 gets back 5 / 250 = 0.02 per step,
// whatever share of it was used.
constexpr float kNosRecoverySteps = 250;  // physics steps to refill the tank at a nosRecoverySpeed of 1
constexpr float kNosUsePerStep = 0.01f;   // fraction of the tank, at full boost
constexpr float kNosStartPitch = 0.75f;   // factor that rises to 1 while the boost lasts
constexpr PitchRange kTurboPitch{.quiet = 1, .rise = 0.2f};
constexpr PitchRange kNosPitch{.quiet = 0.8f, .rise = 0.4f};

// Works out the turbo's torque afresh in each call, as the curve's value at the current engine
// speed scaled by the throttle. Neutral, reverse or a released throttle leave all outputs at zero.
void QVC_Main::Turbo() {
  turboMotorTorque = turboBoost = 0;
  turboActive = false;
  if (!qvcVS.useTurbo || currentGear <= 0 || throttleInput <= 0) {
    turboSound_ = nullptr;
    return;
  }
  turboMotorTorque = throttleInput * qvcVS.turboMotorTorqueFunction.Evaluate(engineRPM);
  turboActive = turboMotorTorque > 0;
  // Share of the rated torque, which also sets the loudness. A rating of 0 would divide by zero,
  // so it gives no boost.
  turboBoost = qvcVS.turboMotorTorque > 0 ? turboMotorTorque / qvcVS.turboMotorTorque : 0;
  PlayTurboSound(turboBoost);
}

void QVC_Main::PlayTurboSound(float level) {
  if (!qvcVS.turboSoundOn) return;
  AddAudioSource(turboSound_, qvcVS.audioClip_turbo, kit->resources->audioMixerGroupTurbo, true, *goAudioContainer);
  if (!turboSound_) return;
  const float volume = Clamp01(level) * qvcVS.turboSoundVolume;
  turboSound_->SetVolume(volume);
  turboSound_->SetPitch(kTurboPitch.At(volume) * qvcVS.turboSoundPitch);
}

void QVC_Main::NOS() {
  const bool isRequested = currentGear > 0 && throttleInput > 0 && nosInput > 0;
  // An empty tank ends the boost until the button is released, and refills only then.
  const bool isEmpty = currentNosConsumption >= qvcVS.nosAmount;
  // Once the tank runs dry under a held request, the two flags keep each other set, so the boost
  // can't flicker on with every bit of refill. Lifting the throttle or leaving the forward gears
  // ends the request just as releasing the button does.
  if (isRequested) nosExhausted = nosHeldWhileEmpty_ || isEmpty;
  nosHeldWhileEmpty_ = isRequested && nosExhausted;
  if (!qvcVS.useNOS || !isRequested || nosHeldWhileEmpty_) {
    nosActive = false;
    nosMotorTorque = 0;
    nosSoundPitch = kNosStartPitch;
    nosSound_ = nullptr;
    if (!qvcVS.useNOS || isRequested) return;
    restoreNOS |= currentNosConsumption > 0;
    currentNosConsumption =
        std::max(0.0f, currentNosConsumption - qvcVS.nosAmount * qvcVS.nosRecoverySpeed / kNosRecoverySteps);
    // After a boost that ran dry, the flag stays set until the tank is full again or a new request
    // starts.
    nosExhausted &= currentNosConsumption > 0;
    return;
  }
  restoreNOS = false;
  nosActive = true;
  const float power = qvcVS.nosMotorTorque;
  const float demand = nosInput * power;
  // Torque builds up gradually but drops at once when the demand falls.
  if (nosMotorTorque < demand)
    Damp(nosMotorTorque, demand, qvcVS.nosSmooth, fixed_time_dt);
  else
    nosMotorTorque = demand;
  // Use follows the torque delivered, not the button: full torque empties a full tank in 100
  // steps, half torque in 200.
  if (power > 0) currentNosConsumption += qvcVS.nosAmount * kNosUsePerStep * nosMotorTorque / power;
  PlayNOSSound(nosInput);
}

void QVC_Main::PlayNOSSound(float level) {
  if (!qvcVS.nosSoundOn) return;
  AddAudioSource(nosSound_, qvcVS.audioClip_NOS, kit->resources->audioMixerGroupNOS, true, *goAudioContainer);
  if (!nosSound_) return;
  const float volume = Clamp01(level) * qvcVS.nosSoundVolume;
  constexpr float kPitchRate = 0.05f;  // per step
  Ease(nosSoundPitch, 1.0f, kPitchRate * fixed_time_dt);
  nosSound_->SetVolume(volume);
  nosSound_->SetPitch(kNosPitch.At(volume) * qvcVS.nosSoundPitch * nosSoundPitch);
}

}  // namespace vehicle_sim
