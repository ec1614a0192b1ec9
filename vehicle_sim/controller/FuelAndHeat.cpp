// Fuel consumption and engine temperature, both integrated over the frame time.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

void QVC_Main::CalculateFuelConsumption() {
  fuelConsumption = 0;
  ForEachWheel([&](const QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    constexpr float kIdleTorque = 100;  // N m that an idling engine still burns fuel for
    if (settings.isMotorTorque)
      fuelConsumption +=
          engineRPMNormalized * std::abs(wheel.wheelCollider.motorTorque() * motorTorqueLowFuelReductor + kIdleTorque);
  });
  constexpr float kLitresPerTorque = 0.001f;  // per s and N m, at the highest revs
  fuelConsumption *= qvcVS.fuelConsumptionRate * GetWorld().Delta() * kLitresPerTorque /
                     static_cast<float>(std::max<size_t>(qvc_wheels.size(), 1));
}

void QVC_Main::UpdateFuelConsumption() {
  if (SkipsEngine() || engineShuttingDown) return;
  CalculateFuelConsumption();
  float& fuel = qvcVS.currentFuelAmount;
  fuel -= fuelConsumption;
  vehicleRigidbody->mass =
      std::max(vehicleRigidbodyMass * 0.5f, vehicleRigidbodyMass + fuel - qvcVS.fuelTankCapacity * 0.5f);
  if (fuel <= 0) {
    fuel = motorTorqueLowFuelReductor = 0;
    engineShuttingDown = engineLowRevs = true;
  } else if (fuel >= startLowFuel) {
    motorTorqueLowFuelReductor = 1;
  } else if (Now() > fuelConsumptionTime) {  // the engine sputters: the less fuel, the longer it cuts out
    const float shortage = 1 - fuel / startLowFuel;
    fuelConsumptionStopTorque = !fuelConsumptionStopTorque;
    motorTorqueLowFuelReductor = fuelConsumptionStopTorque ? 0 : 1;
    Random& random = GetWorld().raceRandom;
    constexpr float kShortestCut = 0.2f;  // s, on an empty tank
    constexpr float kLongestCut = 4.5f;
    constexpr float kLongestPull = 0.2f;  // s
    fuelConsumptionTime =
        Now() + (fuelConsumptionStopTorque ? random.Range(shortage * kShortestCut, shortage * kLongestCut)
                                           : random.Range(0.0f, kLongestPull));
  }
  fuel = std::clamp(fuel, 0.0f, qvcVS.fuelTankCapacity);
  lowFuelWarning = fuel < qvcVS.fuelWarningUnder * qvcVS.fuelTankCapacity;
}

void QVC_Main::UpdateEngineTemperature() {
  if (qvcVS.isTrailer) return;
  const float seconds = GetWorld().Delta();
  constexpr float kDefaultAmbient = 25;  // °C
  constexpr float kHeating = 0.0001f;    // °C/s per rpm
  constexpr float kDryAir = 0.8f;        // squared, how well it cools, compared with saturated air
  constexpr float kMoisture = 0.2f;
  constexpr float kReferenceHeat = 50;  // °C above the air
  constexpr float kCooling = 0.1f;      // °C/s at that temperature, and as much again by the fan
  float& heat = qvcVS.engineTemperature;
  heat += engineRPM * qvcVS.engineheatConvectionRate * seconds * kHeating;
  const float aboveAmbient = heat - (qvcVS.weatherSystem ? qvcTireWeatherElement.temperature : kDefaultAmbient);
  const float difference =
      aboveAmbient * (kDryAir + kMoisture * Clamp01(qvcTireWeatherElement.relativeHumidity)) / kReferenceHeat;
  const float loss = difference * std::abs(difference);
  heat -= seconds * loss * kCooling;
  coolingFanActived = qvcVS.useCoolingFan && heat > qvcVS.coolingFanStartTemperature;
  if (coolingFanActived) heat -= loss * qvcVS.heatFanCoolRate * seconds * kCooling;
  coolingWaterActived = qvcVS.useCoolingWater && heat > qvcVS.coolingWaterStartTemperature && engineRunning;
  if (coolingWaterActived) heat -= loss * qvcVS.heatWaterCoolRate * seconds;
  if (qvcVS.useCoolingWind && genericSpeed_ms > qvcVS.coolingWindStartSpeed && maximumSpeed_ms > 0)
    heat -= seconds * genericSpeed_ms * loss * qvcVS.heatWindCoolRate / maximumSpeed_ms;
}

}  // namespace vehicle_sim
