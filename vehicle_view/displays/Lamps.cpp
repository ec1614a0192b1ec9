#include "vehicle_view/displays/Lamps.hpp"

#include "engine/ui/controls/Button.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

void QVC_WarningButtons::Show(QVC_Main& car) {
  constexpr float kAidThreshold = 0.65f;  // an aid that leaves more of the torque doesn't light its lamp
  constexpr float kStabilityThreshold = 0.1f;
  constexpr float kStabilityGain = 5;
  const auto light = [&](const ImageRef& lamp, float brightness) {
    if (lamp) lamp->color = Lerp(warning_OffColor, warning_OnColor, brightness);
  };
  const auto intervention = [](float reductor) { return reductor < kAidThreshold ? 1 - reductor : 0; };
  const QVC_VehicleSettings& settings = car.qvcVS;
  light(warning_Handbrake, car.handbrakeInput);
  light(warning_ABS, intervention(car.brakeTorqueABSReductor));
  light(warning_TCS, intervention(car.motorTorqueTCSReductor));
  light(warning_Heat, settings.useEngineHeat && settings.engineTemperature >= settings.warningEngineTemperature);
  light(warning_Fuel, settings.useFuelConsumption && car.lowFuelWarning);
  const float correction = std::abs(car.angularSteeringCorrection);
  light(warning_DSP, correction > kStabilityThreshold ? kStabilityGain * correction : 0);
}

static void ParkingLightsPressed(QVC_Main& car) {
  auto& lights = car.lights.vehicleLights;
  lights[frontParking].mainLightOn = !lights[frontParking].mainLightOn;
  lights[rearParking].mainLightOn = lights[frontParking].mainLightOn;
}

void QVC_LightsButtons::Start() {
  Bind(button_Lights, &QVC_Main::ButtonLightsPressed);
  Bind(button_leftIndicator, &QVC_Main::LeftIndicatorPressed);
  Bind(button_rightIndicator, &QVC_Main::RightIndicatorPressed);
  Bind(button_hazard, &QVC_Main::HazardIndicatorPressed);
  Bind(warning_ParkingLights, ParkingLightsPressed);
}

void QVC_LightsButtons::Bind(const ImageRef& image, std::function<void(QVC_Main&)> action) {
  auto* button = image ? image->GetObject().Find<Button>(Search::Parents, true) : nullptr;
  if (!button) return;
  button->onClick.Add(
      [this, action = std::move(action)] {
        if (QVC_Main* car = FollowedCar()) action(*car);
      },
      *this);
}

void QVC_LightsButtons::Show(QVC_Main& car) {
  const auto isLit = [&](Light_Types type) { return car.lights.vehicleLights[type].mainLightOn; };
  const auto set = [](const ImageRef& image, bool isOn, const Color& on, const Color& off) {
    if (image) image->color = isOn ? on : off;
  };
  set(button_Lights, isLit(frontParking), button_LightsOn, button_LightsOff);
  set(warning_ParkingLights, isLit(frontParking), warning_lightOnColor, warning_OffColor);
  set(warning_LowBeamLights, isLit(lowBeam), warning_lightOnColor, warning_OffColor);
  set(warning_HighBeamLights, isLit(highBeam), warning_lightOnColor, warning_OffColor);
  set(button_hazard, car.lights.hazardButtonActive, button_hazardOn, button_hazardOff);
  set(button_leftIndicator, isLit(turnFrontLeft), button_turnLightOn, button_turnLightOff);
  set(button_rightIndicator, isLit(turnFrontRight), button_turnLightOn, button_turnLightOff);
}

}  // namespace vehicle_view
