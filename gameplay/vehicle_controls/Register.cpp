#include "gameplay/FeatureList.hpp"
#include "gameplay/vehicle_controls/VehicleControls.hpp"

namespace gameplay {

void RegisterVehicleControls(FeatureList& features) {
  features.Provide<VehicleControlsModule>();
}

}  // namespace gameplay
