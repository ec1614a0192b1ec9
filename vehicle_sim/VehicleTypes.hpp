#pragma once
#include "engine/objects/Component.hpp"

namespace engine {
class Resources;
}

namespace vehicle_sim {

/// Registers every component of the simulation, in the order in which a physics step updates them.
void AddVehicleTypes(engine::ComponentTypes& types);
/// Registers the loaders of the settings assets that all cars share.
void RegisterVehicleLoaders(engine::Resources& resources);

}  // namespace vehicle_sim
