#include "vehicle_sim/controller/RaceValues.hpp"

#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

void QVC_Main::ApplyRaceValues(const RaceValues& values) {
  const auto take = [](float& setting, float value) {
    if (value > 0) setting = value;
  };
  take(qvcVS.maximumSpeed_kph, values.maximumSpeed_kph);
  take(qvcVS.motorTorque, values.motorTorque);
  take(qvcVS.maxEngineTorqueAtRPM, values.maxEngineTorqueAtRPM);
  take(qvcVS.minimumRPM, values.minimumRPM);
  take(qvcVS.maximumRPM, values.maximumRPM);
  take(qvcVS.brakeTorque, values.brakeTorque);
  take(qvcVS.handbrakeTorque, values.handbrakeTorque);
  take(vehicleRigidbodyMass, values.mass);
  if (templateShiftingDelay_ < 0) templateShiftingDelay_ = qvcVS.gearShiftingDelay;
  take(qvcVS.gearShiftingDelay, templateShiftingDelay_ * values.transmissionShiftSpeed / 10);
  qvcVS.useNOS = values.hasBoost;
  qvcVS.nosMotorTorque = values.boostTorque;
  qvcVS.nosRecoverySpeed = 0.5f;
  qvcVS.nosAmount = 20;
  qvcVS.engineOverRevsTorqueExtraRPM = 30;
  qvcVS.tcsSwitch = qvcVS.absSwitch = true;
  qvcVS.tcsAmount = 0.95f;
  qvcVS.useCounterSteering = qvcVS.turnOffEngineAtLowRPM = false;
  qvcVS.vehicleDriveType = values.driveType;
  qvcVS.enableVehicleDeformation = false;
  qvcVS.enableVehicleContactParticles = true;
  for (bool isFront : {true, false}) {
    const std::optional<AxleChoice>& chosen = isFront ? values.front : values.rear;
    if (!chosen) continue;
    const AxleSettings axle = qvcVS.Axle(isFront);
    axle.Camber_StartAngle = chosen->camber;
    take(axle.BuiltinSuspension_Distance, chosen->suspensionDistance);
    take(axle.wheelRadiusScale, chosen->wheelRadiusScale);
  }

  // The car has woken with its template's values: all that follows from them is worked out again.
  motorTorque = qvcVS.motorTorque * values.powerFactor;
  UpdateGearLimits();
  UpdateVehicleDriveType();
  MaxSpeed_ms();
  UpdateNeutralThresholds();
  vehicleRigidbody->mass = prevVehicleRigidbodyMass = vehicleRigidbodyMass;
  CalculateSprungMass();
  UpdateWheelScale();
}

}  // namespace vehicle_sim
