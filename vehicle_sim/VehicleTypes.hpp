#pragma once
#include "engine/objects/Component.hpp"

namespace engine {
class Resources;
}

namespace vehicle_sim {

/// All components of this part. Their order is that of a physics step: AI drivers and their controller interface go
/// before these.
void AddVehicleTypes(engine::ComponentTypes& types);
/// The settings files that cars share.
void RegisterVehicleLoaders(engine::Resources& resources);

}  // namespace vehicle_sim
