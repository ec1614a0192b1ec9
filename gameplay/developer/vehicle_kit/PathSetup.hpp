#pragma once
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

// The game doesn't use these yet.
namespace gameplay {

/// Activates or deactivates race control and the race demo.
void SetManagerStatus(engine::World& world, bool status);

/// Stops the race and hands the player the set-up car, without autopilot or assists, to drive a new path.
void EnablePathWaypointSetup(vehicle_sim::QVAI_WaypointManager& paths, bool isRaceTrack);

}  // namespace gameplay
