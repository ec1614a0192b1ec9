#pragma once

namespace engine {
class ComponentTypes;
class Resources;
}  // namespace engine

namespace vehicle_sim {

/// The components of this folder; none takes steps.
void AddPathTypes(engine::ComponentTypes& types);
void TeachPathAssets(engine::Resources& resources);

}  // namespace vehicle_sim
