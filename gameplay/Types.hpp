#pragma once
#include "engine/objects/Component.hpp"

namespace gameplay {

void AddTypes(engine::ComponentTypes& types);  ///< this part's components

}  // namespace gameplay
