// Cabin instruments (needles, text displays, rev LEDs), mirrors, and their distance culling.
#include "engine/core/Text.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

/// The text is formatted lazily, because most cars have no such labels.
template <class MakeText>
void SetLabels(const std::vector<Ref<Object>>& labels, const MakeText& text) {
  // Empty references and objects without a VehicleText are skipped, and text() runs anew for each
  // label that remains.
  for (const Ref<Object>& object : labels)
    if (auto* shown = object ? object->Get<VehicleText>() : nullptr) shown->SetText(text());
}

void SetNeedleAngle(const Ref<Object>& needle, float degrees) {
  if (!needle) return;
  // The x and y angles are read back and kept, so a needle mounted on a tilted panel turns about
  // its own z axis alone.
  const Vec3 angles = needle->LocalRotation().EulerAngles();
  needle->SetLocalRotation(Quat::Euler(angles.x, angles.y, degrees));
}

/// The bar grows upwards from its lower edge.
void SetProgressValue(const Ref<Object>& bar, float value) {
  if (!bar) return;
  const Vec3& scale = bar->LocalScale();
  const Vec3& position = bar->LocalPosition();
  bar->SetLocalScale({scale.x, value, scale.z});
  // Moving the centre by half the lost height holds the lower edge still. For a bar one unit tall,
  // a value of 0.5 puts the centre at -0.25, so it spans -0.5 to 0; a value of 1 puts it back at
  // 0.
  bar->SetLocalPosition({position.x, (value - 1) * 0.5f, position.z});
}

void SetVisible(Object* object, bool shown) {
  // SetActive is called just on a change, since the culling code asks for the same state again and
  // again. A null object is accepted, so callers can pass instruments the car lacks.
  if (object && object->IsActiveSelf() != shown) object->SetActive(shown);
}

}  // namespace

std::string GearName(int gear) {
  if (gear < 0) return "R";
  return gear == 0 ? "N" : std::to_string(gear);
}

// Eases the raw engine and speed values first, because the labels and needles below read the
// smoothed copies. Trailers and cars not driven by the player leave before that, so their smoothed
// values stand still.
void QVC_Main::UpdateNeedles() {
  if (qvcVS.isTrailer || !IsPlayerCar()) return;
  Dashboard& board = dashboard;
  const float seconds = GetWorld().Delta();
  constexpr float kNeedleRate = 25;  // 1/s
  Ease(engineRPMSmoothed, engineRPM, seconds * kNeedleRate);
  Ease(genericSpeed_kphSmoothed, genericSpeed_kph, seconds * kNeedleRate);
  Ease(genericSpeed_mphSmoothed, genericSpeed_mph, seconds * kNeedleRate);

  SetLabels(board.txtCurrent_Gear, [&] { return GearName(currentGear); });
  SetLabels(board.txtCurrent_RPM, [&] { return engine::FormatFixed(engineRPMSmoothed, 0); });
  const bool inMiles = qvcVS.speedType == SpeedType::MPH;
  const char* unit = "";
  if (qvcVS.showSpeedUnit) unit = inMiles ? "\nmph" : "\nkm/h";
  SetLabels(board.txtCurrent_Speed, [&] {
    return engine::FormatFixed(inMiles ? genericSpeed_mphSmoothed : genericSpeed_kphSmoothed, 0) + unit;
  });

  // The factor is in degrees per 10 rpm: with a factor of 0.3 and a start angle of 0, 3000 rpm
  // turns the needle to -90 degrees.
  SetNeedleAngle(board.trRPM_Needle, -qvcVS.RPM_Needle_Factor * engineRPMSmoothed / 10 - qvcVS.RPM_Needle_StartAngle);
  SetNeedleAngle(board.trFuel_Needle,
                 -qvcVS.currentFuelAmount * qvcVS.Fuel_Needle_Factor - qvcVS.Fuel_Needle_StartAngle);
  SetNeedleAngle(board.trHeat_Needle,
                 -qvcVS.engineTemperature * qvcVS.Heat_Needle_Factor - qvcVS.Heat_Needle_StartAngle);
  // In miles the value is converted back with mph_to_kph, so one needle factor and start angle
  // serve both units.
  const float speed = inMiles ? genericSpeed_mphSmoothed * QVS_Utility::mph_to_kph : genericSpeed_kphSmoothed;
  constexpr float kSpeedNeedleRate = 0.1f;  // per step
  // This eases a value that is already smoothed, so the needle trails the speed text.
  Ease(board.speedNeedleRotation, speed, kSpeedNeedleRate * time_dt);
  SetNeedleAngle(board.trSpeed_Needle,
                 -board.speedNeedleRotation * qvcVS.Speed_Needle_Factor - qvcVS.Speed_Needle_StartAngle);
  UpdateLeds();
  // Both pedal meters must exist, or neither is updated. Instruments that do not depend on them
  // have to be handled above this return, as the LEDs are.
  if (!board.trGasMeter || !board.trBrakeMeter) return;
  constexpr float kPedalRate = 15;  // 1/s
  Ease(board.indicatorGasInput, throttleInput, seconds * kPedalRate);
  Ease(board.indicatorBrakeInput, brakeInput, seconds * kPedalRate);
  // A negative input would give a negative scale and turn the bar upside down.
  SetProgressValue(board.trGasMeter, std::max(board.indicatorGasInput, 0.0f));
  SetProgressValue(board.trBrakeMeter, std::max(board.indicatorBrakeInput, 0.0f));
}

void QVC_Main::UpdateLeds() {
  if (!dashboard.trLedContainer) return;
  const auto& leds = dashboard.trLedContainer->Children();
  const float boundary = qvcVS.ledDisplayRPMBoundary;
  // With a boundary of 0.7 the LEDs fill up between 0.7 and 0.77 of the normalized revs. At 0.7385
  // lit is 0.55, so 6 of 10 LEDs are on (i from 0 to 5). A boundary of 0 or less would break the
  // division and leaves them all off.
  const float lit = boundary > 0 ? (engineRPMNormalized - boundary) / (boundary / 10) : 0;  // 1 at 1.1 x boundary
  for (size_t i = 0; i < leds.size(); ++i) {
    auto* mesh = leds[i]->Get<VehicleMesh>();
    // A child without a mesh still counts in leds.size() and keeps its place on the scale.
    if (!mesh) continue;
    const bool on = lit > 0 && lit > static_cast<float>(i) / static_cast<float>(leds.size());
    // Integer division gives the odd LED to the high group: 9 LEDs split into 4 low and 5 high.
    const bool isLow = i < leds.size() / 2;
    if (isLow)
      mesh->SetMaterial(0, on ? dashboard.materialLowLedON : dashboard.materialLowLedOFF);
    else
      mesh->SetMaterial(0, on ? dashboard.materialHighLedON : dashboard.materialHighLedOFF);
  }
}

// ---- visibility ----

void QVC_Main::UpdateCulling() {
  // Without a camera the last distance and the current visibility both stay as they are.
  if (!activeQVSCamera) return;
  camDistance = Distance(activeQVSCamera->Position(), GetObject().Position());
  // Trailers have their camera distance refreshed too, but no instruments or mirrors to cull.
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
  // Separate flags for vehicle and camera let either side hide the mirrors without overwriting the
  // other's choice. The comparison is strict, so a culling distance of 0 hides them at any range.
  const bool shown = mirrorVehicleStatus && mirrorCameraStatus && qvcVS.activeMirrors &&
                     camDistance < qvcVS.mirrorsCameraCullingDistance;
  for (Object* mirror : {leftMirror.Get(), rightMirror.Get(), centerMirror.Get()}) SetVisible(mirror, shown);
}

void QVC_Main::UpdateDisplayStatus() {
  const bool shown =
      displayVehicleStatus && displayCameraStatus && qvcVS.activeDisplay && camDistance < qvcVS.displayCullingDistance;
  for (Object* display :
       {dashboard.trDisplay.Get(), dashboard.trInternalDigitalDisplay.Get(), dashboard.trInternalNeedleDisplay.Get()})
    SetVisible(display, shown);
}

// This setter and the three below apply their flag at once, using the camera distance from the
// last UpdateCulling.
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
  // The two-wheel input panel is switched off here whatever the settings say; showInputsDisplay
  // governs the four-wheel one.
  canvas.ShowPanel(Canvas::TwoWheelsInput, false);
  canvas.ShowPanel(Canvas::FourWheelsInput, qvcVS.showInputsDisplay);
}

}  // namespace vehicle_sim
