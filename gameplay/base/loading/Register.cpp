/*
 * Adds the module of the loading screen to the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/base/loading/LoadingPanel.hpp"

namespace gameplay {

void RegisterBaseLoading(FeatureList& features) {
  features.Provide<LoadingModule>();
}

}  // namespace gameplay
