#pragma once
#include "engine/objects/Component.hpp"

/// Rendering and audio of cars: implements the interfaces in vehicle_sim/common/Presentation.hpp.
namespace vehicle_view {

/// Registers this library's components. Call it after AddVehicleTypes, so that they update after the simulation.
void AddViewTypes(engine::ComponentTypes& types);

}  // namespace vehicle_view
