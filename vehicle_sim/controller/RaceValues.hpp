#pragma once
#include <optional>

#include "vehicle_sim/controller/SettingsKinds.hpp"

namespace vehicle_sim {

/// The player's garage setup for one axle.
struct AxleChoice {
  float camber = 0;              ///< degrees
  float suspensionDistance = 0;  ///< m; 0 keeps the template's
  float wheelRadiusScale = 1;
};

/// A car's row of the performance table, with the player's upgrades applied. Where a value must be positive, 0 or less
/// keeps the template's.
struct RaceValues {
  float mass = 0;  ///< kg
  float maximumSpeed_kph = 0;
  float motorTorque = 0;  ///< N m
  float tuning = 1;       ///< motorTorque relative to the stock car's
  float maxEngineTorqueAtRPM = 0;
  float minimumRPM = 0;
  float maximumRPM = 0;
  float transmissionShiftSpeed = 10;  ///< tenths of the template's shifting time
  float brakeTorque = 0;              ///< N m
  float handbrakeTorque = 0;          ///< N m
  bool hasBoost = false;
  float boostTorque = 0;  ///< N m
  VehicleDriveType driveType = VehicleDriveType::FourWheelDrive;
  std::optional<AxleChoice> front = {}, rear = {};  ///< of the player's car only
};

}  // namespace vehicle_sim
