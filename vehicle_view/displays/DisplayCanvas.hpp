#pragma once
#include "vehicle_sim/controller/QVC_CanvasSceneManager.hpp"

namespace vehicle_view {

/// A driving canvas with the six instrument panels (Prefabs/GameSystem/Displays/Panels), which the car and race control
/// show and hide. Races don't use it: their HUD has its own gauge.
class DisplayCanvas : public vehicle_sim::QVC_CanvasSceneManager {
 public:
  FIELDS_FROM(DisplayCanvas, vehicle_sim::QVC_CanvasSceneManager)
  FIELD(engine::Ref<engine::Object>, goLedDisplay);
  FIELD(engine::Ref<engine::Object>, goNeedleDisplay);
  FIELD(engine::Ref<engine::Object>, goWarningButtonsDisplay);
  FIELD(engine::Ref<engine::Object>, goLightButtonsDisplay);
  FIELD(engine::Ref<engine::Object>, goNOSDisplay);
  FIELD(engine::Ref<engine::Object>, goFourWheelsInputDisplay);
  FIELD(engine::Ref<engine::Object>, goTwoWheelsInputDisplay);
  FIELD(engine::Ref<engine::Object>, goTiresDisplay);

  void ShowPanel(Panel panel, bool shown) override {
    // In the order of Panel.
    const std::array panels = {
        &goLedDisplay, &goNeedleDisplay,          &goWarningButtonsDisplay, &goLightButtonsDisplay,
        &goNOSDisplay, &goFourWheelsInputDisplay, &goTwoWheelsInputDisplay, &goTiresDisplay};
    if (engine::Object* object = panels[panel]->Get()) object->SetActive(shown);
  }
};

}  // namespace vehicle_view
