#pragma once
#include "engine/core/Fields.hpp"

namespace vehicle_sim {

/// How the car of one grid slot starts on a path, and what it does in that path's pit lane. Each path has one for each
/// slot.
struct QVAI_VehicleWaypointStatus {
  FIELDS(QVAI_VehicleWaypointStatus)
  FIELD(int, engineStatusAtStart, 2);
  FIELD(int, vehicleStartFromWaypointnstance, 0);  ///< number of the path; 0: the race track
  FIELD(bool, isInsideGarage, false);
  FIELD(bool, isPitstopBusy, false);  ///< the slot's pit place is taken
  FIELD(bool, reservePitstopInstance, false);
  FIELD(bool, disablePiststopIfNotNeeded, true);
  FIELD(bool, startFromGrid, true);
  FIELD(int, startWaypointNumber, 0);  ///< for a car that doesn't start from the grid
  FIELD(bool, waitingForSemaphore, true);
};

}  // namespace vehicle_sim
