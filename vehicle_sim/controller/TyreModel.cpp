// Tyres wear, heat up and lose pressure, and grip accordingly.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

constexpr float kGas = 8.31e-5f;  // m³ bar for each mol and kelvin
constexpr float kFreshAir = 50;   // mol in each m³ of chamber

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
  for (size_t i = 0; i < qvc_wheels.size() && i < qvcVS.qvcWheelSettings.size(); ++i) UpdateTire(i, true);
}

void QVC_Main::UpdateTires() {
  if (!qvcVS.tireSystem) return;
  for (size_t i = 0; i < qvc_wheels.size() && i < qvcVS.qvcWheelSettings.size(); ++i) UpdateTire(i, false);
}

/// Standing tyres only find out what their state means; rolling ones also heat up.
void QVC_Main::UpdateTire(size_t index, bool rolls) {
  QVC_Wheel* wheel = qvc_wheels[index].Get();
  QVC_WheelSettings& own = qvcVS.qvcWheelSettings[index];
  if (!wheel) return;
  if (own.tireType < 0 || static_cast<size_t>(own.tireType) >= qvcVS.tireTypes.size()) {
    wheel->totalGripReduction = 1;
    return;
  }
  const QVC_TireType& type = qvcVS.tireTypes[static_cast<size_t>(own.tireType)];
  const auto weatherIndex = static_cast<size_t>(qvcVS.currentWeather);
  const QVC_TireWeather* weather =
      qvcVS.currentWeather >= 0 && weatherIndex < type.tireWeathers.size() ? &type.tireWeathers[weatherIndex] : nullptr;
  float& slip = wheel->bottomWheelSlipAmountAverage;
  if (rolls && (qvcVS.useTireConsumption || qvcVS.useTireTemperature))
    slip = wheel->SlipForward(kBottom) + 4 * wheel->SlipSideways(kBottom);

  if (qvcVS.useTireConsumption && weather) {
    const float heat = type.targetTemperature != 0 ? own.tireTemperature / (1.2f * type.targetTemperature) : 0;
    wheel->tyreHeatConsumptionParameter = Lerp(0.8f, 1.2f, heat);
    own.tireIntegrity *=
        1 - Clamp01(slip * weather->consumptionRate * wheel->tyreHeatConsumptionParameter) * 0.000100016594f;
    wheel->tireIntegrityGripReductor = Lerp(0.75f, 1.0f, std::sqrt(std::max(own.tireIntegrity, 0.0f)));
  }
  if (qvcVS.useTireTemperature) {
    if (rolls && weather) {
      const float cooling = weather->heatConvectionRate * (0.25f + 0.75f * Clamp01(rigidSpeed_kph / 200));
      const float above = own.tireTemperature - weather_.temperature;
      own.tireTemperature -= cooling * fixed_time_dt * 1e-6f * above * std::abs(above);
      own.tireTemperature += weather->heatFrictionRate * fixed_time_dt * 0.01f * slip * wheel->totalGripReduction;
    }
    wheel->tireTemperatureGripReductor = CalculateGripFromTemperature(type, own.tireTemperature);
  }
  if (qvcVS.useTirePressure) {
    const float volume = std::max(wheel->Axle().Suspension_ChamberVolume, 1e-9f);
    wheel->tirePressure = GetTirePressure(volume, own.tireAirMol, own.tireTemperature);
    wheel->tirePressureGripReductor = CalculateGripFromPressure(type, wheel->tirePressure);
  }

  float& grip = wheel->tireGripPressureTemperatureReductor;
  grip = (qvcVS.useTireTemperature ? wheel->tireTemperatureGripReductor : 1) *
         (qvcVS.useTirePressure ? wheel->tirePressureGripReductor : 1);
  wheel->tireIntegrityPressureTemperatureGripReductor =
      grip * (qvcVS.useTireConsumption ? wheel->tireIntegrityGripReductor : 1);
  if (weather)
    wheel->totalGripReduction = weather->tireGripReductor * wheel->tireIntegrityPressureTemperatureGripReductor;
  const float worn = 1 - Clamp01(wheel->tireIntegrityGripReductor);
  wheel->currentBouncinessAmplifier =
      qvcVS.useBouncinessAmplifier && weather ? 1 + weather->bouncinessMultiplier * worn : 1;
  wheel->currentWheelFrictionAmplifier =
      qvcVS.useFrictionAmplifier && weather ? 1 + weather->frictionMultiplier * worn : 1;
}

// ---- new tyres ----

void QVC_Main::SelectTires(int tireType) {
  for (size_t i = 0; i < qvcVS.qvcWheelSettings.size(); ++i) SelectTire(tireType, i);
}

void QVC_Main::SelectTire(int tireType, size_t index) {
  QVC_WheelSettings& own = qvcVS.qvcWheelSettings[index];
  own.tireType = tireType;
  const bool known = tireType >= 0 && static_cast<size_t>(tireType) < qvcVS.tireTypes.size();
  VehicleMesh* mesh = own.tireRendererDestination ? own.tireRendererDestination->Get<VehicleMesh>() : nullptr;
  if (known && mesh && index < qvc_wheels.size() && qvc_wheels[index]) {
    const QVC_TireType& type = qvcVS.tireTypes[static_cast<size_t>(tireType)];
    const bool isFront = qvc_wheels[index]->isFront;
    mesh->SetMaterial(own.sidewallMaterialIndexDestination,
                      isFront ? type.frontSidewallMaterialSource : type.rearSidewallMaterialSource);
    mesh->SetMaterial(own.treadMaterialIndexDestination,
                      isFront ? type.frontTreadMaterialSource : type.rearTreadMaterialSource);
  }
  ResetAllTireParameters(index);
}

void QVC_Main::ResetAllTireParameters(size_t index) {
  QVC_WheelSettings& own = qvcVS.qvcWheelSettings[index];
  own.tireIntegrity = 1;
  if (own.tireType >= 0 && static_cast<size_t>(own.tireType) < qvcVS.tireTypes.size())
    own.tireTemperature = qvcVS.tireTypes[static_cast<size_t>(own.tireType)].targetTemperature;
  const bool isFront = index >= qvc_wheels.size() || !qvc_wheels[index] || qvc_wheels[index]->isFront;
  own.tireAirMol = kFreshAir * qvcVS.Axle(isFront).Suspension_ChamberVolume;
}

}  // namespace vehicle_sim
