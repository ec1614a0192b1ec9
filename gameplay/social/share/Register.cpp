#include "gameplay/FeatureList.hpp"
#include "gameplay/social/share/ShareProxy.hpp"

namespace gameplay {

void RegisterSocialShare(FeatureList& features) {
  features.Provide<ShareProxy>();
}

}  // namespace gameplay
