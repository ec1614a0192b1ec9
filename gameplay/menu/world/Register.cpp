#include "gameplay/FeatureList.hpp"
#include "gameplay/menu/world/EventMenus.hpp"
#include "gameplay/menu/world/World.hpp"

namespace gameplay {

void RegisterMenuWorld(FeatureList& features) {
  features.Provide<WorldModule, CurcuitRaceModule, DragRaceModule, RivalsRaceModule>();
}

}  // namespace gameplay
