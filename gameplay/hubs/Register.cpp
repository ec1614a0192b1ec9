/*
 * Registers the activity model and the activity and discovery modules.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/hubs/Hubs.hpp"

namespace gameplay {

void RegisterHubs(FeatureList& features) {
  features.Provide<ActivityModel, ActivityModule, DiscoveryModule>();
}

}  // namespace gameplay
