// Tyres wear, heat up and lose pressure, and grip accordingly.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

constexpr float kGas = 8.31e-5f;  // m³ bar for each mol and kelvin
constexpr float kFreshAir = 50;   // mol in each m³ of chamber

/// One tyre on its wheel, with the steps that lead from its slip to its grip.
struct Tyre {
  const QVC_Main& car;
  QVC_Wheel& wheel;
  QVC_WheelSettings& own;
  const QVC_TireType& type;
  const QVC_VehicleSettings& settings = car.qvcVS;
  const QVC_TireWeather* weather = ElementAt(type.tireWeathers, settings.currentWeather);

  void TiresAverageSlip() {
    if (settings.useTireConsumption || settings.useTireTemperature)
      wheel.bottomWheelSlipAmountAverage = wheel.SlipForward(kBottom) + 4 * wheel.SlipSideways(kBottom);
  }

  void TiresGripFromConsumption() {
    constexpr float kMostWear = 0.000100016594f;  // in one step
    if (!settings.useTireConsumption || !weather) return;
    const float heat = type.targetTemperature != 0 ? own.tireTemperature / (1.2f * type.targetTemperature) : 0;
    wheel.tyreHeatConsumptionParameter = Lerp(0.8f, 1.2f, heat);
    const float wear =
        wheel.bottomWheelSlipAmountAverage * weather->consumptionRate * wheel.tyreHeatConsumptionParameter;
    own.tireIntegrity *= 1 - Clamp01(wear) * kMostWear;
    wheel.tireIntegrityGripReductor = Lerp(0.75f, 1.0f, std::sqrt(std::max(own.tireIntegrity, 0.0f)));
  }

  void TiresTemperature() {
    if (!settings.useTireTemperature || !weather) return;
    const float cooling = weather->heatConvectionRate * (0.25f + 0.75f * Clamp01(car.rigidSpeed_kph / 200));
    const float above = own.tireTemperature - car.qvcTireWeatherElement.temperature;
    own.tireTemperature -= cooling * car.fixed_time_dt * 1e-6f * above * std::abs(above);
    own.tireTemperature += weather->heatFrictionRate * car.fixed_time_dt * 0.01f * wheel.bottomWheelSlipAmountAverage *
                           wheel.totalGripReduction;
  }

  void TiresGripFromTemperature() {
    if (settings.useTireTemperature)
      wheel.tireTemperatureGripReductor = QVC_Main::CalculateGripFromTemperature(type, own.tireTemperature);
  }

  void TiresGripFromPressure() {
    if (!settings.useTirePressure) return;
    const float volume = std::max(wheel.Axle().Suspension_ChamberVolume, 1e-9f);
    wheel.tirePressure = QVC_Main::GetTirePressure(volume, own.tireAirMol, own.tireTemperature);
    wheel.tirePressureGripReductor = QVC_Main::CalculateGripFromPressure(type, wheel.tirePressure);
  }

  void TiresGripFromProduct() {
    wheel.tireGripPressureTemperatureReductor = (settings.useTireTemperature ? wheel.tireTemperatureGripReductor : 1) *
                                                (settings.useTirePressure ? wheel.tirePressureGripReductor : 1);
  }

  void TiresGripFinal() {
    const float grip =
        wheel.tireGripPressureTemperatureReductor * (settings.useTireConsumption ? wheel.tireIntegrityGripReductor : 1);
    wheel.tireIntegrityPressureTemperatureGripReductor = grip;
    if (weather) wheel.totalGripReduction = weather->tireGripReductor * grip;
  }

  /// A worn tyre bounces more, and rolls harder.
  float Amplifier(bool isOn, float QVC_TireWeather::*multiplier) const {
    return isOn && weather ? 1 + weather->*multiplier * (1 - Clamp01(wheel.tireIntegrityGripReductor)) : 1;
  }
};

void ResetTemperature(QVC_WheelSettings& own, const QVC_VehicleSettings& settings) {
  if (const QVC_TireType* type = ElementAt(settings.tireTypes, own.tireType))
    own.tireTemperature = type->targetTemperature;
}

}  // namespace

float QVC_Main::CalculateGripFromTemperature(const QVC_TireType& tireType, float temperature) {
  const float x = temperature - 100, slope = tireType.temperatureGripSlope;
  return slope * x / std::sqrt(x * x + 10000) + tireType.gripAtTargetTemperature +
         slope / 0.1f * (0.1f - tireType.targetTemperature / 1000);
}

float QVC_Main::CalculateGripFromPressure(const QVC_TireType& tireType, float pressure) {
  const float target = tireType.targetPressure, edge = tireType.gripPressureReductionAtEdge;
  const float off = pressure - target;
  const float range = off > 0 ? tireType.highPressureRange : tireType.lowPressureRange;
  const bool isFar = off > 0 ? pressure > target + range : pressure < target - range;
  if (!isFar) return 1 - Square(off / range) * (1 - edge);
  const float ratio = off > 0 ? (target + range) / pressure : pressure / (target - range);
  return Lerp(edge / 2, edge, std::pow(std::max(ratio, 0.0f), target * 4 / range * (1 - edge)));
}

float QVC_Main::CalculateGripFromProduct(const QVC_TireType& tireType, float temperature, float pressure) {
  return CalculateGripFromTemperature(tireType, temperature) * CalculateGripFromPressure(tireType, pressure);
}

float QVC_Main::GetTirePressure(float chamberVolume, float tireAirMol, float tireTemperature) {
  return (tireTemperature + 273.15f) * (kGas * tireAirMol) / chamberVolume;
}

void QVC_Main::Tires() {
  EachWheel([&](QVC_Wheel& wheel, QVC_WheelSettings& own) { UpdateTire(wheel, own, true); });
}

void QVC_Main::UpdateTires() {
  if (qvcVS.tireSystem) EachWheel([&](QVC_Wheel& wheel, QVC_WheelSettings& own) { UpdateTire(wheel, own, false); });
}

/// Standing tyres only find out what their state means; rolling ones also heat up.
void QVC_Main::UpdateTire(QVC_Wheel& wheel, QVC_WheelSettings& own, bool rolls) {
  const QVC_TireType* type = ElementAt(qvcVS.tireTypes, own.tireType);
  if (!type) {
    wheel.totalGripReduction = 1;
    return;
  }
  Tyre tyre{*this, wheel, own, *type};
  if (rolls) tyre.TiresAverageSlip();
  tyre.TiresGripFromConsumption();
  if (rolls) tyre.TiresTemperature();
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

void QVC_Main::SelectTire(int tireType, size_t wheel) {
  QVC_WheelSettings& own = qvcVS.qvcWheelSettings[wheel];
  own.tireType = tireType;
  const QVC_TireType* type = ElementAt(qvcVS.tireTypes, tireType);
  VehicleMesh* mesh = own.tireRendererDestination ? own.tireRendererDestination->Get<VehicleMesh>() : nullptr;
  if (type && mesh) {
    const bool isFront = qvc_wheels[wheel]->isFront;
    mesh->SetMaterial(own.sidewallMaterialIndexDestination,
                      isFront ? type->frontSidewallMaterialSource : type->rearSidewallMaterialSource);
    mesh->SetMaterial(own.treadMaterialIndexDestination,
                      isFront ? type->frontTreadMaterialSource : type->rearTreadMaterialSource);
  }
  ResetAllTireParameters(wheel);
}

void QVC_Main::ResetAllTireParameters(size_t wheel) {
  QVC_WheelSettings& own = qvcVS.qvcWheelSettings[wheel];
  own.tireIntegrity = 1;
  ResetTemperature(own, qvcVS);
  ResetPressureToTarget(wheel);
}

void QVC_Main::ResetPressureToTarget(size_t wheel) {
  qvcVS.qvcWheelSettings[wheel].tireAirMol = kFreshAir * qvc_wheels[wheel]->Axle().Suspension_ChamberVolume;
}

void QVC_Main::ResetAllTiresParameters() {
  for (size_t i = 0; i < qvc_wheels.size(); ++i) ResetAllTireParameters(i);
}

void QVC_Main::ResetPressuresToTarget() {
  for (size_t i = 0; i < qvc_wheels.size(); ++i) ResetPressureToTarget(i);
}

void QVC_Main::ResetTemperatureTIresToTarget() {
  for (QVC_WheelSettings& own : qvcVS.qvcWheelSettings) ResetTemperature(own, qvcVS);
}

void QVC_Main::ResetTIresIntegrity() {
  for (QVC_WheelSettings& own : qvcVS.qvcWheelSettings) own.tireIntegrity = 1;
}

}  // namespace vehicle_sim
