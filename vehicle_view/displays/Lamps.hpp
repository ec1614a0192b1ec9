#pragma once
#include "vehicle_view/displays/InstrumentPanel.hpp"

/// On-screen warning lamps and light switches.
namespace vehicle_view {

class QVC_WarningButtons : public InstrumentPanel {
 public:
  FIELDS_FROM(QVC_WarningButtons, InstrumentPanel)
  FIELD(ImageRef, warning_Fuel);
  FIELD(ImageRef, warning_Heat);
  FIELD(ImageRef, warning_ABS);
  FIELD(ImageRef, warning_TCS);
  FIELD(ImageRef, warning_DSP);  ///< the stability assist
  FIELD(ImageRef, warning_Handbrake);
  FIELD(engine::Color, warning_OffColor, 0.33f, 0.33f, 0.33f, 1);
  FIELD(engine::Color, warning_OnColor, 0.7f, 0.1f, 0.1f, 1);

 private:
  void Show(vehicle_sim::QVC_Main& car) override;
};

/// The light switches and their tell-tales. It connects itself to the Button on or above each switch's Image.
class QVC_LightsButtons : public InstrumentPanel {
 public:
  FIELDS_FROM(QVC_LightsButtons, InstrumentPanel)
  FIELD(ImageRef, button_Lights);
  FIELD(ImageRef, button_leftIndicator);
  FIELD(ImageRef, button_rightIndicator);
  FIELD(ImageRef, button_hazard);
  FIELD(ImageRef, warning_ParkingLights);  ///< a switch, too
  FIELD(ImageRef, warning_LowBeamLights);
  FIELD(ImageRef, warning_HighBeamLights);
  FIELD(engine::Color, warning_OffColor, 0.33f, 0.33f, 0.33f, 1);
  FIELD(engine::Color, warning_lightOnColor, 0.55f, 0.98f, 0, 1);
  FIELD(engine::Color, button_turnLightOn, 1.1f, 0.66f, 0.231f, 1);
  FIELD(engine::Color, button_turnLightOff, 0.6f, 0.36f, 0.126f, 1);
  FIELD(engine::Color, button_hazardOn, 1, 0, 0, 1);
  FIELD(engine::Color, button_hazardOff, 0.3f, 0, 0, 1);
  FIELD(engine::Color, button_LightsOn, 0.57f, 0.98f, 0.003f, 1);
  FIELD(engine::Color, button_LightsOff, 0.342f, 0.588f, 0.0018f, 1);

  void Start() override;

 private:
  void Show(vehicle_sim::QVC_Main& car) override;
  void Bind(const ImageRef& image, std::function<void(vehicle_sim::QVC_Main&)> action);
};

}  // namespace vehicle_view
