/*
 * Fills the two registries that the simulation starts from: component types for the engine's
 * objects and loaders for shared assets. Both functions call the path module's counterpart and
 * then add the vehicle side. The order of the Add calls matters, because it is also the update
 * order.
 */
#include "vehicle_sim/VehicleTypes.hpp"

#include "vehicle_sim/ai/Racecraft.hpp"
#include "vehicle_sim/ai/TrackObjects.hpp"
#include "vehicle_sim/ai/TrackRecovery.hpp"
#include "vehicle_sim/common/SettingsAsset.hpp"
#include "vehicle_sim/controller/BarrierDrag.hpp"
#include "vehicle_sim/controller/CollisionResponse.hpp"
#include "vehicle_sim/controller/Markers.hpp"
#include "vehicle_sim/controller/QVAICore_TerrainLayersManager.hpp"
#include "vehicle_sim/controller/QVC_Trailer.hpp"
#include "vehicle_sim/controller/QVS_TerrainManager.hpp"
#include "vehicle_sim/paths/PathTypes.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace vehicle_sim {

void AddVehicleTypes(ComponentTypes& types) {
  // Path types come first, so they update ahead of the drivers that follow the paths.
  AddPathTypes(types);
  types.Add<QVAICore_TerrainLayersManager>();
  // Registration order is update order: from the AI driver's decision down to the tyre forces.
  types.Add<QVC_CanvasSceneManager, QVAI_CanvasSceneManager, QVAI_CircuitCamera, QVAI_SceneManager, TrackRecovery,
            Racecraft, QVAI_Main, QVAI_ControllerInterface, QVC_Main, BarrierDrag, QVC_Wheel, Q3DW_WheelCollider>();
  // These update after the wheel colliders, so within a step they run behind the drivers and the
  // tyre forces. Moving a type between the lists changes when it runs.
  types.Add<CollisionResponse, QVC_Trailer, QVS_TerrainManager, QVC_MagneticZone, QVC_Preset, QVC_Vehicle,
            QVAICore_ExposedElements>();
  types.Add<QVAI_TrackObject, QVAI_PitStopSignal, QVAI_PitStopWarning, QVAI_GarageElements, QVAI_GarageInsidePositions,
            QVAI_GaragePitstopPositions, QVAI_Preset, QVAI_PathPosition>();
}

void RegisterVehicleLoaders(Resources& resources) {
  KitAssets::RegisterLoaders(resources);
  RegisterPathLoaders(resources);
  RegisterSettingsLoader<QVAI_Resources>(resources);
}

}  // namespace vehicle_sim
