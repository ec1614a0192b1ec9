/*
 * Puts the share proxy on the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/share/ShareProxy.hpp"

namespace gameplay {

void RegisterShare(FeatureList& features) {
  features.Provide<ShareProxy>();
}

}  // namespace gameplay
