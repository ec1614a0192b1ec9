#include "vehicle_sim/VehicleTypes.hpp"

#include "vehicle_sim/common/Markers.hpp"
#include "vehicle_sim/common/QVC_Trailer.hpp"
#include "vehicle_sim/common/QVS_TerrainManager.hpp"
#include "vehicle_sim/paths/PathTypes.hpp"

namespace vehicle_sim {

void AddVehicleTypes(ComponentTypes& types) {
  types.Add<QVC_CanvasSceneManager, QVC_Main, QVC_Wheel, Q3DW_WheelCollider, QVC_Trailer, QVS_TerrainManager,
            QVC_MagneticZone, QVC_Preset, QVC_Vehicle>();
  AddPathTypes(types);
}

void TeachVehicleAssets(Resources& resources) {
  KitAssets::Teach(resources);
  TeachPathAssets(resources);
}

}  // namespace vehicle_sim
