/*
 * Puts a car's race values over its template settings, then recomputes what was derived from them.
 * The settings are written first because the update calls at the end read them.
 */
#include "vehicle_sim/controller/RaceValues.hpp"

#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

void QVC_Main::ApplyRaceValues(const RaceValues& values) {
  const auto overrideIfPositive = [](float& setting, float value) {
    if (value > 0) setting = value;
  };
  overrideIfPositive(qvcVS.maximumSpeed_kph, values.maximumSpeed_kph);
  overrideIfPositive(qvcVS.motorTorque, values.motorTorque);
  overrideIfPositive(qvcVS.maxEngineTorqueAtRPM, values.maxEngineTorqueAtRPM);
  overrideIfPositive(qvcVS.minimumRPM, values.minimumRPM);
  overrideIfPositive(qvcVS.maximumRPM, values.maximumRPM);
  overrideIfPositive(qvcVS.brakeTorque, values.brakeTorque);
  overrideIfPositive(qvcVS.handbrakeTorque, values.handbrakeTorque);
  overrideIfPositive(vehicleRigidbodyMass, values.mass);
  // Saved on the first call, so that later calls scale the template's delay and not the last
  // result: at 5 tenths, 0.4 s gives 0.2 s each time.
  if (templateShiftingDelay_ < 0) templateShiftingDelay_ = qvcVS.gearShiftingDelay;
  constexpr float kTenths = 10;
  overrideIfPositive(qvcVS.gearShiftingDelay, templateShiftingDelay_ * values.transmissionShiftSpeed / kTenths);
  qvcVS.useNOS = values.hasBoost;
  qvcVS.nosMotorTorque = values.boostTorque;
  qvcVS.vehicleDriveType = values.driveType;
  for (const AxlePosition position : {AxlePosition::Front, AxlePosition::Rear}) {
    const std::optional<AxleChoice>& chosen = position == AxlePosition::Front ? values.front : values.rear;
    if (!chosen) continue;
    const AxleSettings axle = qvcVS.Axle(position);
    // Assigned without the positive check, since a choice of 0 must clear an earlier camber.
    axle.Camber_StartAngle = chosen->camber;
    overrideIfPositive(axle.BuiltinSuspension_Distance, chosen->suspensionDistance);
    overrideIfPositive(axle.wheelRadiusScale, chosen->wheelRadiusScale);
  }

  // The car was initialised with its template's values: recompute everything derived from them.
  motorTorque = qvcVS.motorTorque;
  // Also marks the torque curves stale, so that they are rebuilt from the new motorTorque.
  UpdateGearLimits();
  UpdateVehicleDriveType();
  MaxSpeed_ms();
  UpdateNeutralThresholds();
  // CalculateSprungMass reads the body's mass, so the mass is set first.
  vehicleRigidbody->mass = prevVehicleRigidbodyMass = vehicleRigidbodyMass;
  CalculateSprungMass();
  UpdateWheelScale();
}

}  // namespace vehicle_sim
