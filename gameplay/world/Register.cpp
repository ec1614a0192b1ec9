/*
 * Offers the world module and the three race modules to the feature list in one call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/world/EventMenus.hpp"
#include "gameplay/world/World.hpp"

namespace gameplay {

void RegisterWorld(FeatureList& features) {
  features.Provide<WorldModule, CurcuitRaceModule, DragRaceModule, RivalsRaceModule>();
}

}  // namespace gameplay
