// Head, tail, brake and reversing lights, and the turn indicators.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

constexpr float kBlinkInterval = 0.66f;  // s
constexpr float kOffIntensity = 0.01f;   // a darker lamp counts as off

// A lamp that keeps its own colour is never dimmed below it: intensity 2 at a smoothed 0.3 gives
// 0.6, which is raised to 1. Other lamps take the light's colour times 0.6.
void UpdateEmission(const QVC_VehicleLight& light, const QVC_EmissionLight& lamp, VehicleLamp& mesh) {
  const float bright = lamp.intensity * light.smoothedMainIntensity;
  const Color& color = lamp.preserveColor ? lamp.originalColor : light.mainLightColor;
  mesh.SetColors(lamp.materialIndex, color.WithAlpha(lamp.alpha),
                 color * (lamp.preserveColor ? std::max(bright, 1.0f) : bright));
}

}  // namespace

void QVC_Main::InitLights() {
  for (int kind = 0; kind < kLightTypes; ++kind) {
    QVC_VehicleLight& light = lights.vehicleLights[static_cast<size_t>(kind)];
    for (const Ref<Object>& spot : light.lightSpotAndLensFlares)
      if (auto* shown = spot ? spot->Get<VehicleLightSpot>() : nullptr) shown->InitLight(kind);
    for (QVC_EmissionLight& lamp : light.emissionLight) {
      auto* mesh = lamp.emissioneMesh ? lamp.emissioneMesh->Get<VehicleLamp>() : nullptr;
      if (!mesh) continue;
      // Must be read before UpdateEmission sets colours on the mesh, or the lamp would remember a
      // changed colour as its own.
      lamp.originalColor = mesh->OwnColor(lamp.materialIndex);
      mesh->SetEmission(lamp.materialIndex, light.smoothedMainIntensity > kOffIntensity && light.EmissionOn);
      UpdateEmission(light, lamp, *mesh);
    }
  }
  UpdateLights();
}

// Derives the brake and reversing lights from pedals and gear, hands them to the trailer, then
// shows all lights on their meshes and spots. The second half reads only the smoothed intensity,
// so a light switched on in the first half does not show within the same call. A trailer skips the
// first half, because the towing car writes these lights for it.
void QVC_Main::UpdateLights() {
  auto& all = lights.vehicleLights;
  if (!qvcVS.isTrailer) {
    const float pedal = currentGear < 0 ? throttleInput : brakeInput;  // in reverse the brake button drives
    all[brake].mainLightOn = pedal > 0;
    all[brake].currentMainIntensity = pedal;
    all[reverse].mainLightOn = currentGear < 0;
    CopyLightsToTrailer({brake, reverse});
  }
  for (QVC_VehicleLight& light : all) {
    const bool isDark = light.smoothedMainIntensity <= kOffIntensity;
    // The exchange comes first so that the flag is updated on each pass. The first dark pass after
    // a lit one still runs and switches the lamps off; only later dark passes are skipped.
    if (std::exchange(light.isShownDark, isDark) && isDark) continue;
    // Meshes need more than 0.5 but spots only more than 0.01, so at 0.3 the emission is off while
    // spots and flares are still on.
    const bool isLit = light.smoothedMainIntensity > 0.5f && light.EmissionOn;
    for (const QVC_EmissionLight& lamp : light.emissionLight) {
      if (!lamp.emissioneMesh) continue;
      const bool isShown = isLit || !lamp.EmissionHideMesh;
      if (lamp.emissioneMesh->IsActiveSelf() != isShown) lamp.emissioneMesh->SetActive(isShown);
      auto* mesh = lamp.emissioneMesh->Get<VehicleLamp>();
      if (!mesh) continue;
      // Lamps with EmissionHideMesh are switched by showing or hiding their whole object instead.
      if (!lamp.EmissionHideMesh) mesh->SetEmission(lamp.materialIndex, isLit);
      if (light.EmissionOn) UpdateEmission(light, lamp, *mesh);
    }
    for (const Ref<Object>& spot : light.lightSpotAndLensFlares)
      if (auto* shown = spot ? spot->Get<VehicleLightSpot>() : nullptr) {
        shown->SetLightSpotStatus(!isDark);
        shown->SetLensFlareStatus(!isDark);
      }
  }
}

// Copies the switch and the target intensity but not the smoothed one. Does nothing on a trailer
// itself or while none is attached.
void QVC_Main::CopyLightsToTrailer(std::initializer_list<Light_Types> kinds) {
  if (qvcVS.isTrailer || !qvcVS.connectTrailer || !trailer_qvc_VehicleController) return;
  for (Light_Types kind : kinds) {
    QVC_VehicleLight& to = trailer_qvc_VehicleController->lights.vehicleLights[kind];
    to.mainLightOn = lights.vehicleLights[kind].mainLightOn;
    to.currentMainIntensity = lights.vehicleLights[kind].currentMainIntensity;
  }
}

void QVC_Main::UpdateTrailerLights() {
  CopyLightsToTrailer({turnFrontLeft, turnFrontRight, turnRearLeft, turnRearRight});
}

void QVC_Main::UpdateTurnLights() {
  const bool left = lights.lightTurnLeftActive || lights.hazardButtonActive;
  const bool right = lights.lightTurnRightActive || lights.hazardButtonActive;
  // The lamps change once per interval, so a full on and off cycle takes two of them, 1.32 s.
  if (qvcVS.isTrailer || (!left && !right) || Now() <= lights.lightTurnBlinkTime) return;
  lights.lightTurnBlinkTime = Now() + kBlinkInterval;
  for (Light_Types kind : {turnFrontLeft, turnFrontRight, turnRearLeft, turnRearRight}) {
    const bool isLeft = kind == turnFrontLeft || kind == turnRearLeft;
    // This inverts the lamps instead of setting them, so front and rear blink together only
    // because PressIndicator starts them in the same state.
    if (isLeft ? left : right) lights.vehicleLights[kind].mainLightOn = !lights.vehicleLights[kind].mainLightOn;
  }
  UpdateTrailerLights();
  if (!qvcVS.turnIndicatorsSoundOn) return;
  AddAudioSource(indicatorSound_, qvcVS.audioClip_turnIndicators, kit->resources->audioMixerGroupTurnIndicators, false,
                 *goAudioContainer);
  // The source may still be null after the call above, for instance if it could not be created.
  if (!indicatorSound_) return;
  indicatorSound_->SetVolume(qvcVS.turnIndicatorsSoundVolume);
  indicatorSound_->SetPitch(qvcVS.turnIndicatorsSoundPitch);
}

// ---- buttons ----

void QVC_Main::ButtonLightsPressed() {
  // Steps through the values 0 to 3 and wraps to 0, which relies on LightsStatus having exactly
  // these four.
  lights.lightsStatus = static_cast<LightsStatus>((static_cast<int>(lights.lightsStatus) + 1) % 4);
  auto& all = lights.vehicleLights;
  all[frontParking].mainLightOn = all[rearParking].mainLightOn = lights.lightsStatus != LightsStatus::OFF;
  all[highBeam].mainLightOn = lights.lightsStatus == LightsStatus::highBeamON;
  // High beam keeps the low beam lit as well, so it needs the line above to have run.
  all[lowBeam].mainLightOn = all[highBeam].mainLightOn || lights.lightsStatus == LightsStatus::lowBeamON;
  CopyLightsToTrailer({rearParking});
}

void QVC_Main::FlashHighBeam(bool on) {
  // With high beam already switched on the lamp is left alone; otherwise letting go of the flash
  // button would turn it off.
  if (lights.lightsStatus != LightsStatus::highBeamON) lights.vehicleLights[highBeam].mainLightOn = on;
  CopyLightsToTrailer({rearParking});
}

/// The two indicators and the hazard lights are mutually exclusive.
void QVC_Main::PressIndicator(bool& button) {
  // Read before the flags are cleared, because `button` refers to one of them. Pressing left
  // during hazard gives left alone; pressing left again gives none.
  const bool on = !button;
  lights.lightTurnLeftActive = lights.lightTurnRightActive = lights.hazardButtonActive = false;
  button = on;
  // The pressed side lights up at once. Hazard leaves both side flags false, so its lamps all
  // start dark and the next blink in UpdateTurnLights lights them together.
  for (Light_Types kind : {turnFrontLeft, turnRearLeft})
    lights.vehicleLights[kind].mainLightOn = lights.lightTurnLeftActive;
  for (Light_Types kind : {turnFrontRight, turnRearRight})
    lights.vehicleLights[kind].mainLightOn = lights.lightTurnRightActive;
  UpdateTrailerLights();
}

void QVC_Main::LeftIndicatorPressed() {
  PressIndicator(lights.lightTurnLeftActive);
}
void QVC_Main::RightIndicatorPressed() {
  PressIndicator(lights.lightTurnRightActive);
}
void QVC_Main::HazardIndicatorPressed() {
  PressIndicator(lights.hazardButtonActive);
}

}  // namespace vehicle_sim
