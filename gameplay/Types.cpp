#include "gameplay/Types.hpp"

#include "gameplay/FeatureList.hpp"
#include "gameplay/race/VehicleControlsModel.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"

namespace gameplay {

void AddTypes(engine::ComponentTypes& types) {
  // Steps run in the order of the types, so those whose order matters stand here: input first, the camera last.
  types.Add<VehicleControlsButton, QVS_Camera>();
  FeatureList::All().AddComponentsTo(types);
}

}  // namespace gameplay
