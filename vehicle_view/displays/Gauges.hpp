#pragma once
#include "engine/ui/elements/Text.hpp"
#include "vehicle_view/displays/InstrumentPanel.hpp"

/// On-screen gauges. A bar is an Image whose fill amount shows the value.
namespace vehicle_view {

/// A digital dashboard: speed, rpm, gear, fuel, temperature, pedals and shift lights.
class QVC_DisplayLed : public InstrumentPanel {
 public:
  FIELDS_FROM(QVC_DisplayLed, InstrumentPanel)
  FIELD(engine::Ref<engine::Object>, goFuel);
  FIELD(engine::Ref<engine::Object>, goHeat);
  FIELD(engine::Ref<engine::Text>, speedText);
  FIELD(engine::Ref<engine::Text>, rpmText);
  FIELD(engine::Ref<engine::Text>, currentGearText);
  FIELD(engine::Ref<engine::Text>, unitText);
  FIELD(ImageRef, fuelIndicatorValue);
  FIELD(ImageRef, fuelIndicatorWarning);
  FIELD(engine::Ref<engine::Text>, fuelIndicatorText);
  FIELD(ImageRef, heatIndicatorValue);
  FIELD(ImageRef, heatIndicatorWarning);
  FIELD(engine::Ref<engine::Text>, heatIndicatorText);
  FIELD(ImageRef, GasInput);
  FIELD(ImageRef, BrakeInput);
  FIELD(std::vector<ImageRef>, led);  ///< the first half green, the second red
  FIELD(engine::Color, greenOn, 0.31f, 0.84f, 0.42f, 1);
  FIELD(engine::Color, greenOff, 0.09f, 0.19f, 0.12f, 1);
  FIELD(engine::Color, redOn, 0.93f, 0.18f, 0.17f, 1);
  FIELD(engine::Color, redOff, 0.23f, 0.08f, 0.08f, 1);

 private:
  void Show(vehicle_sim::QVC_Main& car) override;
  void ShowShiftLights(const vehicle_sim::QVC_Main& car) const;

  float indicatorGasInput_ = 0;
  float indicatorBrakeInput_ = 0;
};

/// Analogue dials. A needle points left at an angle of 0, and turns clockwise as its value grows.
class QVC_Speedometer : public InstrumentPanel {
 public:
  FIELDS_FROM(QVC_Speedometer, InstrumentPanel)
  FIELD(engine::Ref<engine::Object>, goFuel);
  FIELD(engine::Ref<engine::Object>, goHeat);
  FIELD(engine::Ref<engine::Text>, rpmText);
  FIELD(engine::Ref<engine::Text>, speedText);
  FIELD(engine::Ref<engine::Text>, currentGearText);
  FIELD(engine::Ref<engine::Object>, RPMNeedle);
  FIELD(engine::Ref<engine::Object>, SpeedNeedle);
  FIELD(engine::Ref<engine::Object>, fuelAmountNeedle);
  FIELD(engine::Ref<engine::Object>, heatNeedle);
  FIELD(float, speedMultiplier, 0.9f);  ///< degrees per unit of speed
  FIELD(float, rpmMultiplier, 0.031f);  ///< degrees per rpm
  FIELD(ImageRef, throttleInput);
  FIELD(ImageRef, brakeInput);
  FIELD(float, fuelAmountStart, -60);  ///< degrees; also of the temperature needle
  FIELD(float, fuelAmountRatio, 60);

 private:
  void Show(vehicle_sim::QVC_Main& car) override;

  float speedNeedleRotation_ = 0;
};

/// The boost gauge. It stays with the first car that it finds, for as long as that exists.
class QVC_NOS : public InstrumentPanel {
 public:
  FIELDS_FROM(QVC_NOS, InstrumentPanel)
  FIELD(ImageRef, warning_NOS);
  FIELD(ImageRef, nosAmount);
  FIELD(engine::Color, warning_OffColor, 0.33f, 0.33f, 0.33f, 1);
  FIELD(engine::Color, warning_OnColor, 0.33f, 1, 1, 1);
  FIELD(engine::Color, warning_OverColor, 0.7f, 0.1f, 0.1f, 1);

 private:
  void Show(vehicle_sim::QVC_Main& followed) override;

  engine::Ref<vehicle_sim::QVC_Main> car_;
};

/// Bars for pedals, handbrake and steering.
class QVC_InputsDisplay : public InstrumentPanel {
 public:
  FIELDS_FROM(QVC_InputsDisplay, InstrumentPanel)
  FIELD(ImageRef, sl_throttleInput);
  FIELD(ImageRef, sl_brakeInput);
  FIELD(ImageRef, sl_handbrakeInput);
  FIELD(ImageRef, sl_clutchInput);
  FIELD(ImageRef, sl_leftSteeringInput);
  FIELD(ImageRef, sl_rightSteeringInput);

 private:
  void Show(vehicle_sim::QVC_Main& car) override;
};

}  // namespace vehicle_view
