#pragma once
#include "engine/objects/Component.hpp"

/// How cars look and sound while they drive. It implements what they ask for in vehicle_sim/common/Presentation.hpp.
namespace vehicle_view {

/// All components of this part. They go after those of the cars, whose state they show.
void AddViewTypes(engine::ComponentTypes& types);

}  // namespace vehicle_view
