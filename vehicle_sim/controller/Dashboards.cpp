// Needles, texts, mirrors and panels.
#include <cstdio>

#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

/// Most cars have no such places, so the text is made only for one that is there.
template <class MakeText>
void Write(const std::vector<Ref<Object>>& places, const MakeText& text) {
  for (const Ref<Object>& place : places)
    if (auto* shown = place ? place->Get<VehicleText>() : nullptr) shown->SetText(text());
}

void TurnNeedle(const Ref<Object>& needle, float degrees) {
  if (!needle) return;
  const Vec3 turned = needle->LocalRotation().EulerAngles();
  needle->SetLocalRotation(Quat::Euler(turned.x, turned.y, degrees));
}

/// The bar grows upwards from its lower edge.
void SetProgressValue(const Ref<Object>& bar, float value) {
  if (!bar) return;
  const Vec3 &scale = bar->LocalScale(), &place = bar->LocalPosition();
  bar->SetLocalScale({scale.x, value, scale.z});
  bar->SetLocalPosition({place.x, (value - 1) * 0.5f, place.z});
}

std::string Whole(float number) {
  char text[16];
  std::snprintf(text, sizeof text, "%.0f", static_cast<double>(number));
  return text;
}

void Show(Object* object, bool shown) {
  if (object && object->IsActiveSelf() != shown) object->SetActive(shown);
}

}  // namespace

void QVC_Main::UpdateNeedles() {
  if (qvcVS.isTrailer || !IsPlayers()) return;
  Dashboard& board = dashboard;
  const float seconds = GetWorld().Delta();
  Ease(engineRPMSmoothed, engineRPM, seconds * 25);
  Ease(genericSpeed_kphSmoothed, genericSpeed_kph, seconds * 25);
  Ease(genericSpeed_mphSmoothed, genericSpeed_mph, seconds * 25);

  Write(board.txtCurrent_Gear, [&] {
    return currentGear < 0 ? "R" : currentGear == 0 ? "N" : std::to_string(currentGear);
  });
  Write(board.txtCurrent_RPM, [&] { return Whole(engineRPMSmoothed); });
  const bool inMiles = qvcVS.speedType == SpeedType::MPH;
  const char* unit = !qvcVS.showSpeedUnit ? "" : inMiles ? "\nmph" : "\nkm/h";
  Write(board.txtCurrent_Speed,
        [&] { return Whole(inMiles ? genericSpeed_mphSmoothed : genericSpeed_kphSmoothed) + unit; });

  TurnNeedle(board.trRPM_Needle, -qvcVS.RPM_Needle_Factor * engineRPMSmoothed / 10 - qvcVS.RPM_Needle_StartAngle);
  TurnNeedle(board.trFuel_Needle, -qvcVS.currentFuelAmount * qvcVS.Fuel_Needle_Factor - qvcVS.Fuel_Needle_StartAngle);
  TurnNeedle(board.trHeat_Needle, -qvcVS.engineTemperature * qvcVS.Heat_Needle_Factor - qvcVS.Heat_Needle_StartAngle);
  const float speed = inMiles ? genericSpeed_mphSmoothed * QVS_Utility::mph_to_kph : genericSpeed_kphSmoothed;
  Ease(board.speedNeedleRotation, speed, 0.1f * time_dt);
  TurnNeedle(board.trSpeed_Needle,
             -board.speedNeedleRotation * qvcVS.Speed_Needle_Factor - qvcVS.Speed_Needle_StartAngle);
  UpdateLeds();
  if (!board.trGasMeter || !board.trBrakeMeter) return;
  Ease(board.indicatorGasInput, throttleInput, seconds * 15);
  Ease(board.indicatorBrakeInput, brakeInput, seconds * 15);
  SetProgressValue(board.trGasMeter, std::max(board.indicatorGasInput, 0.0f));
  SetProgressValue(board.trBrakeMeter, std::max(board.indicatorBrakeInput, 0.0f));
}

void QVC_Main::UpdateLeds() {
  if (!dashboard.trLedContainer) return;
  const auto& leds = dashboard.trLedContainer->Children();
  const float boundary = qvcVS.ledDisplayRPMBoundary;
  const float lit = boundary > 0 ? (engineRPMNormalized - boundary) / (boundary / 10) : 0;
  for (size_t i = 0; i < leds.size(); ++i) {
    auto* mesh = leds[i]->Get<VehicleMesh>();
    if (!mesh) continue;
    const bool on = lit > 0 && lit > static_cast<float>(i) / static_cast<float>(leds.size());
    const bool isLow = i < leds.size() / 2;
    mesh->SetMaterial(0, isLow ? (on ? dashboard.materialLowLedON : dashboard.materialLowLedOFF)
                               : (on ? dashboard.materialHighLedON : dashboard.materialHighLedOFF));
  }
}

// ---- what is shown at all ----

void QVC_Main::UpdateCulling() {
  if (!activeQVSCamera) return;
  camDistance = Distance(activeQVSCamera->Position(), GetObject().Position());
  if (qvcVS.isTrailer) return;
  UpdateDisplayStatus();
  UpdateMirrorStatus();
}

void QVC_Main::ApplyMirrorCameraLayers() {
  for (const Object* mirror : {leftMirror.Get(), rightMirror.Get(), centerMirror.Get()})
    if (auto* camera = mirror ? mirror->Find<VehicleMirror>(Search::Children, true) : nullptr)
      camera->SetCullingMask(qvcVS.mirrorsCameraCullingMask);
}

void QVC_Main::UpdateMirrorStatus() {
  const bool shown = mirrorVehicleStatus && mirrorCameraStatus && qvcVS.activeMirrors &&
                     camDistance < qvcVS.mirrorsCameraCullingDistance;
  for (Object* mirror : {leftMirror.Get(), rightMirror.Get(), centerMirror.Get()}) Show(mirror, shown);
}

void QVC_Main::UpdateDisplayStatus() {
  const bool shown =
      displayVehicleStatus && displayCameraStatus && qvcVS.activeDisplay && camDistance < qvcVS.displayCullingDistance;
  for (Object* display :
       {dashboard.trDisplay.Get(), dashboard.trInternalDigitalDisplay.Get(), dashboard.trInternalNeedleDisplay.Get()})
    Show(display, shown);
}

void QVC_Main::SetMirrorCameraStatus(bool on) {
  mirrorCameraStatus = on;
  UpdateMirrorStatus();
}
void QVC_Main::SetMirrorVehicleStatus(bool on) {
  mirrorVehicleStatus = on;
  UpdateMirrorStatus();
}
void QVC_Main::SetDisplayStatus(bool on) {
  displayCameraStatus = on;
  UpdateDisplayStatus();
}
void QVC_Main::SetDisplayVehicleStatus(bool on) {
  displayVehicleStatus = on;
  UpdateDisplayStatus();
}

void QVC_Main::SetDisplayElements() {
  if (qvcVS.isTrailer || !qvcCanvasSceneManager) return;
  using Canvas = QVC_CanvasSceneManager;
  Canvas& canvas = *qvcCanvasSceneManager;
  canvas.ShowPanel(Canvas::LedDisplay, qvcVS.showLedDisplay);
  canvas.ShowPanel(Canvas::NeedleDisplay, qvcVS.showNeedleDisplay);
  canvas.ShowPanel(Canvas::WarningButtons, qvcVS.showWarningButtonsDisplay);
  canvas.ShowPanel(Canvas::LightButtons, qvcVS.showLightButtonsDisplay);
  canvas.ShowPanel(Canvas::NOSDisplay, qvcVS.useNOS);
  canvas.ShowPanel(Canvas::TwoWheelsInput, false);
  canvas.ShowPanel(Canvas::FourWheelsInput, qvcVS.showInputsDisplay);
}

}  // namespace vehicle_sim
