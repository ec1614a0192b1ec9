#pragma once
#include "engine/objects/Component.hpp"

namespace framework {

/// Registers the framework's component types. Call it first: update order follows registration order.
void AddTypes(engine::ComponentTypes& types);

/// Registers the framework's own screens.
void ProvideScreens();

}  // namespace framework
