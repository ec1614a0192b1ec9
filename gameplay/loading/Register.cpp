/*
 * Registers the loading screen's module with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/loading/LoadingPanel.hpp"

namespace gameplay {

void RegisterLoading(FeatureList& features) {
  features.Provide<LoadingModule>();
}

}  // namespace gameplay
