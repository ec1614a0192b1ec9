/*
 * Registers the menu's activity model with its activity and discovery modules.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/menu/hubs/Hubs.hpp"

namespace gameplay {

void RegisterMenuHubs(FeatureList& features) {
  features.Provide<ActivityModel, ActivityModule, DiscoveryModule>();
}

}  // namespace gameplay
