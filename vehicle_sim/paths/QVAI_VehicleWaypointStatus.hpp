#pragma once
#include "engine/core/Fields.hpp"

namespace vehicle_sim {

/// Start options and pit lane state of one grid slot on one path.
struct QVAI_VehicleWaypointStatus {
  FIELDS(QVAI_VehicleWaypointStatus)
  FIELD(int, engineStatusAtStart, 2);
  FIELD(int, vehicleStartFromWaypointnstance, 0);  ///< path index; 0 is the race track
  FIELD(bool, isInsideGarage, false);
  FIELD(bool, isPitstopBusy, false);  ///< the slot's pit box is occupied
  FIELD(bool, reservePitstopInstance, false);
  FIELD(bool, disablePiststopIfNotNeeded, true);
  FIELD(bool, startFromGrid, true);
  FIELD(int, startWaypointNumber, 0);  ///< for a car that doesn't start from the grid
  FIELD(bool, waitingForSemaphore, true);
};

}  // namespace vehicle_sim
