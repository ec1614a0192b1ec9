/*
 * Provides the economy tool's manager to the feature list; it adds no components.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/developer/economy_tool/ConfigResourceOutputManager.hpp"

namespace gameplay {

void RegisterDeveloperEconomyTool(FeatureList& features) {
  features.ProvideManager<ConfigResourceOutputManager>("ConfigResourceOutputManager");
}

}  // namespace gameplay
