/*
 * Hooks the path code into the engine: one function adds three component types, the other makes
 * QVAICore_LayerManager loadable as a settings resource.
 */
#include "vehicle_sim/paths/PathTypes.hpp"

#include "vehicle_sim/common/SettingsAsset.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {

void AddPathTypes(engine::ComponentTypes& types) {
  types.Add<QVAI_WaypointManager, QVAICore_StartGrid, QVAI_TVCameraContainer>();
}

void RegisterPathLoaders(engine::Resources& resources) {
  RegisterSettingsLoader<QVAICore_LayerManager>(resources);
}

}  // namespace vehicle_sim
