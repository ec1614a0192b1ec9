#include "gameplay/Types.hpp"

#include "gameplay/race_camera/QVS_Camera.hpp"
#include "gameplay/vehicle_controls/VehicleControlsModel.hpp"

namespace gameplay {

void AddTypes(engine::ComponentTypes& types) {
  types.Add<VehicleControlsButton, QVS_Camera, QVS_FirstPersonCamera, QVS_ExternalFixedCamera>();
}

}  // namespace gameplay
