/*
 * Registers the economy tool's one manager with the feature list under its class name.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/economy_tool/ConfigResourceOutputManager.hpp"

namespace gameplay {

void RegisterEconomyTool(FeatureList& features) {
  features.ProvideManager<ConfigResourceOutputManager>("ConfigResourceOutputManager");
}

}  // namespace gameplay
