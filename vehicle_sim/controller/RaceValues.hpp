#pragma once
#include <optional>

#include "vehicle_sim/controller/SettingsKinds.hpp"

namespace vehicle_sim {

/// What the player chose in the garage for one axle.
struct AxleChoice {
  float camber = 0;              ///< degrees
  float suspensionDistance = 0;  ///< m; 0 leaves the template's own
  float wheelRadiusScale = 1;
};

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
  std::optional<AxleChoice> front = {}, rear = {};  ///< of the player's car only
};

}  // namespace vehicle_sim
