#pragma once
#include "vehicle_sim/controller/SettingsKinds.hpp"

namespace vehicle_sim {

/// What a race gives a spawned car: its row of the performance table with the player's parts already counted in. Values
/// of 0 and below that can't be right leave the template's own.
struct RaceValues {
  float mass = 0;  ///< kg
  float maximumSpeed_kph = 0;
  float motorTorque = 0;  ///< N m
  float powerFactor = 1;  ///< of the torque, for this race
  float maxEngineTorqueAtRPM = 0, minimumRPM = 0, maximumRPM = 0;
  float transmissionShiftSpeed = 10;           ///< tenths of the template's shifting time
  float brakeTorque = 0, handbrakeTorque = 0;  ///< N m
  bool hasBoost = false;
  float boostTorque = 0;  ///< N m
  VehicleDriveType driveType = VehicleDriveType::FourWheelDrive;
};

}  // namespace vehicle_sim
