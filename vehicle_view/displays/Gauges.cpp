#include "vehicle_view/displays/Gauges.hpp"

#include "engine/core/Text.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

namespace {

void SetText(const Ref<Text>& label, std::string text) {
  if (label) label->text = std::move(text);
}

void SetBar(const Ref<Image>& bar, float value) {
  if (bar) bar->fillAmount = Clamp01(value);
}

void SetNeedle(const Ref<Object>& needle, float degrees) {
  if (needle) needle->SetLocalRotation(Quat::Euler(0, 0, degrees));
}

void SetShown(const Ref<Object>& object, bool shown) {
  if (object) object->SetActive(shown);
}

/// 0 when there is no whole.
float Fraction(float part, float whole) {
  return whole > 0 ? part / whole : 0;
}

std::string Truncated(float value) {
  return std::to_string(TruncateToInt(value));
}

float ShownSpeed(const QVC_Main& car) {
  return car.qvcVS.speedType == SpeedType::KPH ? car.genericSpeed_kphSmoothed : car.genericSpeed_mphSmoothed;
}

std::string SpeedUnit(const QVC_Main& car) {
  return car.qvcVS.speedType == SpeedType::KPH ? "km/h" : "mph";
}

}  // namespace

void QVC_DisplayLed::Show(QVC_Main& car) {
  constexpr float kBarRate = 20;  // 1/s
  const QVC_VehicleSettings& settings = car.qvcVS;
  SetText(speedText, Truncated(ShownSpeed(car)));
  SetText(unitText, SpeedUnit(car));
  SetText(rpmText, Truncated(car.engineRPMSmoothed) + " RPM");
  SetText(currentGearText, GearName(car.currentGear));

  SetShown(goHeat, settings.useEngineHeat);
  SetText(heatIndicatorText, engine::FormatFixed(settings.engineTemperature, 1) + "°C");
  SetBar(heatIndicatorValue, Fraction(settings.engineTemperature, settings.maximumEngineTemperature));
  SetBar(heatIndicatorWarning, Fraction(settings.warningEngineTemperature, settings.maximumEngineTemperature));
  SetShown(goFuel, settings.useFuelConsumption);
  SetText(fuelIndicatorText, engine::FormatFixed(settings.currentFuelAmount, 0) + " l");
  SetBar(fuelIndicatorValue, Fraction(settings.currentFuelAmount, settings.fuelTankCapacity));
  SetBar(fuelIndicatorWarning, settings.fuelWarningUnder);

  Ease(indicatorGasInput_, car.throttleInput, GetWorld().Delta() * kBarRate);
  Ease(indicatorBrakeInput_, car.brakeInput, GetWorld().Delta() * kBarRate);
  SetBar(GasInput, indicatorGasInput_);
  SetBar(BrakeInput, indicatorBrakeInput_);
  ShowShiftLights(car);
}

void QVC_DisplayLed::ShowShiftLights(const QVC_Main& car) const {
  const float boundary = car.qvcVS.ledDisplayRPMBoundary;
  const float litFraction = Fraction(car.engineRPMNormalized - boundary, boundary / 10);
  for (size_t i = 0; i < led.size(); ++i) {
    if (!led[i]) continue;
    const bool isLit = litFraction > static_cast<float>(i) / static_cast<float>(led.size());
    if (i < led.size() / 2)
      led[i]->color = isLit ? greenOn : greenOff;
    else
      led[i]->color = isLit ? redOn : redOff;
  }
}

void QVC_Speedometer::Show(QVC_Main& car) {
  constexpr float kFullScaleTemperature = 140;  // °C
  constexpr float kSpeedZeroAngle = 36.05f;
  constexpr float kRpmZeroAngle = 30.2f;
  const QVC_VehicleSettings& settings = car.qvcVS;
  SetShown(goHeat, settings.useEngineHeat);
  SetShown(goFuel, settings.useFuelConsumption);
  SetNeedle(heatNeedle, fuelAmountStart - fuelAmountRatio * settings.engineTemperature / kFullScaleTemperature);
  SetNeedle(fuelAmountNeedle,
            fuelAmountStart - fuelAmountRatio * Fraction(settings.currentFuelAmount, settings.fuelTankCapacity));

  SetText(speedText, Truncated(ShownSpeed(car)) + "\n" + SpeedUnit(car));
  SetText(rpmText, Truncated(car.engineRPMSmoothed) + "\nRPM");
  SetText(currentGearText, GearName(car.currentGear));
  Ease(speedNeedleRotation_, ShownSpeed(car), 0.1f * car.time_dt);
  SetNeedle(SpeedNeedle, kSpeedZeroAngle - speedNeedleRotation_ * speedMultiplier);
  SetNeedle(RPMNeedle, kRpmZeroAngle - car.engineRPMSmoothed * rpmMultiplier);
  SetBar(throttleInput, car.throttleInput);
  SetBar(brakeInput, car.brakeInput);
}

void QVC_NOS::Show(QVC_Main& followed) {
  if (!car_) car_ = followed;
  const QVC_Main& car = *car_;
  if (!car.qvcVS.useNOS) return;
  SetBar(nosAmount, Fraction(car.qvcVS.nosAmount - car.currentNosConsumption, car.qvcVS.nosAmount));
  if (warning_NOS)
    warning_NOS->color = car.nosExhausted ? warning_OverColor : Lerp(warning_OffColor, warning_OnColor, car.nosInput);
}

void QVC_InputsDisplay::Show(QVC_Main& car) {
  SetBar(sl_leftSteeringInput, -2 * car.steerInput);
  SetBar(sl_rightSteeringInput, 2 * car.steerInput);
  SetBar(sl_throttleInput, car.throttleInput);
  SetBar(sl_clutchInput, car.clutchLiftsStatus);
  SetBar(sl_brakeInput, car.brakeInput);
  SetBar(sl_handbrakeInput, car.handbrakeInput);
}

}  // namespace vehicle_view
