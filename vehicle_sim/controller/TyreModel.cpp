// Tyre wear, temperature and pressure (ideal gas law), and their effect on grip.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

constexpr float kGasConstant = 8.31e-5f;  // m³ bar / (mol K)
constexpr float kFreshAirDensity = 50;    // mol/m³

/// The stages that lead from one tyre's slip to its grip.
struct Tyre {
  const QVC_Main& car;
  QVC_Wheel& wheel;
  QVC_WheelSettings& state;
  const QVC_TireType& type;
  // Initialised from car, and weather in turn from type and settings. Members are initialised in
  // order of declaration, so these two must stay below the references.
  const QVC_VehicleSettings& settings = car.qvcVS;
  // Null if there is no entry for the current weather; the stages that use it test for that.
  const QVC_TireWeather* weather = ElementAt(type.tireWeathers, settings.currentWeather);

  void TiresAverageSlip() {
    constexpr float kSidewaysWeight = 4;
    // Sideways slip counts four times: 0.5 forward and 0.25 sideways give 1.5. Both wear and
    // heating use this sum.
    if (settings.useTireConsumption || settings.useTireTemperature)
      wheel.bottomWheelSlipAmountAverage = wheel.SlipForward(kBottom) + kSidewaysWeight * wheel.SlipSideways(kBottom);
  }

  void TiresGripFromConsumption() {
    constexpr float kMaxWearPerStep = 0.000100016594f;
    constexpr float kHot = 1.2f;  // times the target temperature
    constexpr float kColdWear = 0.8f;
    constexpr float kHotWear = 1.2f;
    constexpr float kWornGrip = 0.75f;
    if (!settings.useTireConsumption || !weather) return;
    // With a target of 80 °C the divisor is 96, so a tyre at 48 °C gives 0.5 and a wear factor of
    // 1.0. A target of 0 would divide by zero and counts as cold.
    const float heat = type.targetTemperature != 0 ? state.tireTemperature / (kHot * type.targetTemperature) : 0;
    wheel.tyreHeatConsumptionParameter = Lerp(kColdWear, kHotWear, heat);
    const float wear =
        wheel.bottomWheelSlipAmountAverage * weather->consumptionRate * wheel.tyreHeatConsumptionParameter;
    // Wear takes a share of what is left, so integrity shrinks ever more slowly. At the clamped
    // maximum it halves after about 6930 steps.
    state.tireIntegrity *= 1 - Clamp01(wear) * kMaxWearPerStep;
    // The root makes grip fall slowly at first: an integrity of 0.25 still gives 0.875. The max
    // keeps a negative value from turning into NaN.
    wheel.tireIntegrityGripReductor = Lerp(kWornGrip, 1.0f, std::sqrt(std::max(state.tireIntegrity, 0.0f)));
  }

  void TiresTemperature() {
    if (!settings.useTireTemperature || !weather) return;
    constexpr float kFullAirflow = 200;  // km/h
    constexpr float kStillAir = 0.25f;   // how well it cools, compared with that airflow
    constexpr float kCooling = 1e-6f;    // °C per step and square of the difference
    constexpr float kHeating = 0.01f;    // °C per step and m/s of slip
    // At 100 km/h the airflow factor is 0.25 + 0.75 * 0.5 = 0.625; above 200 km/h it no longer
    // grows.
    const float cooling =
        weather->heatConvectionRate * (kStillAir + (1 - kStillAir) * Clamp01(car.rigidSpeed_kph / kFullAirflow));
    const float aboveAmbient = state.tireTemperature - car.qvcTireWeatherElement.temperature;
    // A square that keeps its sign: 60 °C above ambient gives 3600 and cools, 20 °C below gives
    // -400 and warms.
    state.tireTemperature -= cooling * car.fixed_time_dt * kCooling * aboveAmbient * std::abs(aboveAmbient);
    // totalGripReduction still holds the value of the previous update here, as TiresGripFinal runs
    // later. A tyre with less grip heats up less.
    state.tireTemperature += weather->heatFrictionRate * car.fixed_time_dt * kHeating *
                             wheel.bottomWheelSlipAmountAverage * wheel.totalGripReduction;
  }

  void TiresGripFromTemperature() {
    if (settings.useTireTemperature)
      wheel.tireTemperatureGripReductor = QVC_Main::CalculateGripFromTemperature(type, state.tireTemperature);
  }

  void TiresGripFromPressure() {
    if (!settings.useTirePressure) return;
    // The floor avoids a division by zero on an axle without a chamber volume.
    const float volume = std::max(wheel.Axle().Suspension_ChamberVolume, 1e-9f);
    wheel.tirePressure = QVC_Main::GetTirePressure(volume, state.tireAirMol, state.tireTemperature);
    wheel.tirePressureGripReductor = QVC_Main::CalculateGripFromPressure(type, wheel.tirePressure);
  }

  void TiresGripFromProduct() {
    // A system that is switched off counts as 1, so a value left on the wheel from earlier has no
    // influence.
    wheel.tireGripPressureTemperatureReductor = (settings.useTireTemperature ? wheel.tireTemperatureGripReductor : 1) *
                                                (settings.useTirePressure ? wheel.tirePressureGripReductor : 1);
  }

  void TiresGripFinal() {
    const float grip =
        wheel.tireGripPressureTemperatureReductor * (settings.useTireConsumption ? wheel.tireIntegrityGripReductor : 1);
    wheel.tireIntegrityPressureTemperatureGripReductor = grip;
    // A multiplier despite its name: 1 leaves the grip unchanged, and smaller values lower it.
    if (weather) wheel.totalGripReduction = weather->tireGripReductor * grip;
  }

  /// Wear increases bounce and rolling resistance.
  float Amplifier(bool isOn, float QVC_TireWeather::*multiplier) const {
    // With a multiplier of 0.5 and an integrity factor of 0.8 the result is 1 + 0.5 * 0.2 = 1.1. A
    // fully worn tyre has a factor of 0.75, which gives 1.125.
    return isOn && weather ? 1 + weather->*multiplier * (1 - Clamp01(wheel.tireIntegrityGripReductor)) : 1;
  }
};

void ResetTemperature(QVC_WheelSettings& state, const QVC_VehicleSettings& settings) {
  // An index without a tyre type leaves the temperature as it was.
  if (const QVC_TireType* type = ElementAt(settings.tireTypes, state.tireType))
    state.tireTemperature = type->targetTemperature;
}

}  // namespace

/// A smooth step around 100 °C, shifted to give about gripAtTargetTemperature at the target.
float QVC_Main::CalculateGripFromTemperature(const QVC_TireType& tireType, float temperature) {
  constexpr float kCentre = 100;  // °C
  constexpr float kWidth = 100;
  const float x = temperature - kCentre;
  const float slope = tireType.temperatureGripSlope;
  // For a slope of 0.1, a target of 80 °C and a grip of 1, the curve gives -0.0196 at the target
  // and the shift adds 0.02, about 1.0004 in all. The result isn't clamped.
  return slope * x / std::sqrt(x * x + kWidth * kWidth) + tireType.gripAtTargetTemperature +
         slope / 0.1f * (0.1f - tireType.targetTemperature / 1000);
}

// Grip is 1 at the target pressure and falls to gripPressureReductionAtEdge at either end of the
// range. Both ranges must be nonzero because they are used as divisors.
float QVC_Main::CalculateGripFromPressure(const QVC_TireType& tireType, float pressure) {
  const float target = tireType.targetPressure;
  const float edge = tireType.gripPressureReductionAtEdge;
  const float deviation = pressure - target;
  const float range = deviation > 0 ? tireType.highPressureRange : tireType.lowPressureRange;
  const bool isOutOfRange = deviation > 0 ? pressure > target + range : pressure < target - range;
  // With target 2, range 0.5 and edge 0.8, a pressure of 2.25 gives 1 - 0.25 * 0.2 = 0.95, and 2.5
  // gives exactly the edge value.
  if (!isOutOfRange) return 1 - Square(deviation / range) * (1 - edge);
  const float ratio = deviation > 0 ? (target + range) / pressure : pressure / (target - range);
  constexpr float kFalloff = 4;
  // The ratio is 1 at the edge, so this joins the parabola without a jump, then sinks towards half
  // the edge value. In the example above a pressure of 3 gives an exponent of 3.2 and a grip of
  // about 0.62. The max keeps pow from getting a negative base.
  return Lerp(edge / 2, edge, std::pow(std::max(ratio, 0.0f), target * kFalloff / range * (1 - edge)));
}

float QVC_Main::CalculateGripFromProduct(const QVC_TireType& tireType, float temperature, float pressure) {
  return CalculateGripFromTemperature(tireType, temperature) * CalculateGripFromPressure(tireType, pressure);
}

float QVC_Main::GetTirePressure(float chamberVolume, float tireAirMol, float tireTemperature) {
  constexpr float kCelsiusToKelvin = 273.15f;
  // With fresh air of 50 mol/m³ the volume cancels out: about 1.22 bar at 20 °C and 1.47 bar at 80
  // °C. The formula needs kelvin, hence the offset.
  return (tireTemperature + kCelsiusToKelvin) * (kGasConstant * tireAirMol) / chamberVolume;
}

void QVC_Main::Tires() {
  ForEachWheel([&](QVC_Wheel& wheel, QVC_WheelSettings& state) { UpdateTire(wheel, state, true); });
}

void QVC_Main::UpdateTires() {
  // Passes false, so slip and temperature keep their last values while the grip is worked out
  // again.
  if (qvcVS.tireSystem)
    ForEachWheel([&](QVC_Wheel& wheel, QVC_WheelSettings& state) { UpdateTire(wheel, state, false); });
}

/// Recomputes the grip from the tyre's state; a rolling tyre also heats up.
void QVC_Main::UpdateTire(QVC_Wheel& wheel, QVC_WheelSettings& state, bool isRolling) {
  const QVC_TireType* type = ElementAt(qvcVS.tireTypes, state.tireType);
  if (!type) {
    // An unknown tyre type gives full grip and leaves the amplifiers untouched.
    wheel.totalGripReduction = 1;
    return;
  }
  // The stages hand results on through the wheel and its settings, so their order matters: slip
  // feeds wear and heat, temperature feeds pressure, and the factors must exist before they are
  // multiplied.
  Tyre tyre{*this, wheel, state, *type};
  if (isRolling) tyre.TiresAverageSlip();
  tyre.TiresGripFromConsumption();
  if (isRolling) tyre.TiresTemperature();
  tyre.TiresGripFromTemperature();
  tyre.TiresGripFromPressure();
  tyre.TiresGripFromProduct();
  tyre.TiresGripFinal();
  wheel.currentBouncinessAmplifier =
      tyre.Amplifier(qvcVS.useBouncinessAmplifier, &QVC_TireWeather::bouncinessMultiplier);
  wheel.currentWheelFrictionAmplifier =
      tyre.Amplifier(qvcVS.useFrictionAmplifier, &QVC_TireWeather::frictionMultiplier);
}

// ---- new tyres ----

void QVC_Main::SelectTires(int tireType) {
  for (size_t i = 0; i < qvc_wheels.size(); ++i) SelectTire(tireType, i);
}

// The index applies to both qvc_wheels and qvcWheelSettings, which share one order, and must be
// valid in both.
void QVC_Main::SelectTire(int tireType, size_t wheel) {
  QVC_WheelSettings& state = qvcVS.qvcWheelSettings[wheel];
  // Must be stored before the reset at the end, which looks up the new type's target temperature
  // through it.
  state.tireType = tireType;
  const QVC_TireType* type = ElementAt(qvcVS.tireTypes, tireType);
  VehicleMesh* mesh = state.tireRendererDestination ? state.tireRendererDestination->Get<VehicleMesh>() : nullptr;
  if (type && mesh) {
    const bool isFront = qvc_wheels[wheel]->isFront;
    mesh->SetMaterial(state.sidewallMaterialIndexDestination,
                      isFront ? type->frontSidewallMaterialSource : type->rearSidewallMaterialSource);
    mesh->SetMaterial(state.treadMaterialIndexDestination,
                      isFront ? type->frontTreadMaterialSource : type->rearTreadMaterialSource);
  }
  ResetAllTireParameters(wheel);
}

void QVC_Main::ResetAllTireParameters(size_t wheel) {
  QVC_WheelSettings& state = qvcVS.qvcWheelSettings[wheel];
  state.tireIntegrity = 1;
  ResetTemperature(state, qvcVS);
  ResetPressureToTarget(wheel);
}

void QVC_Main::ResetPressureToTarget(size_t wheel) {
  // The amount of air follows from the chamber volume alone, so the pressure still varies with
  // temperature.
  qvcVS.qvcWheelSettings[wheel].tireAirMol = kFreshAirDensity * qvc_wheels[wheel]->Axle().Suspension_ChamberVolume;
}

void QVC_Main::ResetAllTiresParameters() {
  for (size_t i = 0; i < qvc_wheels.size(); ++i) ResetAllTireParameters(i);
}

void QVC_Main::ResetPressuresToTarget() {
  for (size_t i = 0; i < qvc_wheels.size(); ++i) ResetPressureToTarget(i);
}

void QVC_Main::ResetTemperatureTIresToTarget() {
  // Needs the settings alone, whereas the pressure reset also reads the chamber volume from the
  // wheel's axle and so goes through qvc_wheels.
  for (QVC_WheelSettings& state : qvcVS.qvcWheelSettings) ResetTemperature(state, qvcVS);
}

void QVC_Main::ResetTIresIntegrity() {
  for (QVC_WheelSettings& state : qvcVS.qvcWheelSettings) state.tireIntegrity = 1;
}

}  // namespace vehicle_sim
