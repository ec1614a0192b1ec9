#pragma once

namespace engine {
class ComponentTypes;
class Resources;
}  // namespace engine

namespace vehicle_sim {

/// Registers this folder's components. None has an update step, so their order doesn't matter.
void AddPathTypes(engine::ComponentTypes& types);
void RegisterPathLoaders(engine::Resources& resources);

}  // namespace vehicle_sim
