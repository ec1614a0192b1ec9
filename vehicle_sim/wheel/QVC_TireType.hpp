#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// How a tyre compound behaves in one weather.
struct QVC_TireWeather {
  FIELDS(QVC_TireWeather)
  FIELD(float, consumptionRate, 0.1f);
  FIELD(float, heatConvectionRate, 0.7f);  ///< how fast it cools
  FIELD(float, heatFrictionRate, 0.5f);    ///< how fast slip heats it
  FIELD(float, tireGripReductor, 1);       ///< grip in this weather
  FIELD(float, frictionMultiplier, 0.5f);  ///< extra rolling resistance when worn
  FIELD(float, bouncinessMultiplier, 0.5f);
};

/// A tyre compound.
struct QVC_TireType {
  FIELDS(QVC_TireType)
  FIELD(std::string, name);
  FIELD(std::string, frontTreadMaterialSource);
  FIELD(std::string, rearTreadMaterialSource);
  FIELD(std::string, frontSidewallMaterialSource);
  FIELD(std::string, rearSidewallMaterialSource);
  FIELD(std::string, image);
  FIELD(float, targetTemperature, 125);  ///< °C
  FIELD(float, temperatureGripSlope, 0.2f);
  FIELD(float, gripAtTargetTemperature, 0.98f);
  FIELD(float, targetPressure, 1.8f);     ///< bar
  FIELD(float, lowPressureRange, 0.3f);   ///< bar below the target where grip falls gently
  FIELD(float, highPressureRange, 0.3f);  ///< ... above it
  FIELD(float, gripPressureReductionAtEdge, 0.98f);
  FIELD(int, bestWeatherForThis, 0);
  FIELD(std::vector<QVC_TireWeather>, tireWeathers);  ///< indexed by weather
};

/// A wheel's roles (steered, driven, braked) and its tyre state.
struct QVC_WheelSettings {
  FIELDS(QVC_WheelSettings)
  FIELD(bool, isSteer);
  FIELD(bool, steerInverted);
  FIELD(bool, isMotorTorque);
  FIELD(bool, isBrakeTorque);
  FIELD(bool, isHandbrakeTorque);
  FIELD(int, tireType, 0);              ///< index into tireTypes; out of range disables the tyre model
  FIELD(float, tireIntegrity, 1);       ///< 1 when new
  FIELD(float, tireTemperature, 0.5f);  ///< °C
  FIELD(float, tireAirMol, 100);
  FIELD(Ref<Object>, tireRendererDestination);
  FIELD(int, treadMaterialIndexDestination, 0);
  FIELD(int, sidewallMaterialIndexDestination, 0);
  FIELD(Vec3, pivotLocalPosition);
};

}  // namespace vehicle_sim
