/*
 * Adds the kit's component types, from panels and touch controls to race displays and demos, to a
 * FeatureList. Whoever fills the list makes this one call and doesn't have to include the kit's
 * headers or name its classes.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/developer/vehicle_kit/KitCanvas.hpp"
#include "gameplay/developer/vehicle_kit/KitDemos.hpp"
#include "gameplay/developer/vehicle_kit/RaceControls.hpp"
#include "gameplay/developer/vehicle_kit/Readouts.hpp"
#include "gameplay/developer/vehicle_kit/TouchControls.hpp"
#include "gameplay/developer/vehicle_kit/TuningPanels.hpp"

namespace gameplay {

void RegisterDeveloperVehicleKit(FeatureList& features) {
  features.AddComponents<TuningPanels, KitCanvas, TouchButton, TouchJoystick, QVS_DragHandler>();
  features.AddComponents<QVC_DisplayTires, QVC_Telemetry>();
  features.AddComponents<PathRecorder, AutopilotPanel, RaceControls, PresetIndicator, CircuitCamera, QVAI_BoxFiller>();
  features.AddComponents<DemoEquipment, DemoBlock, QVS_CanvasManager, QVC_VehicleManager, QVAI_DemoManager>();
}

}  // namespace gameplay
