#include "gameplay/FeatureList.hpp"
#include "gameplay/privacy/PrivacyPolicy.hpp"

namespace gameplay {

void RegisterPrivacy(FeatureList& features) {
  features.Provide<PrivacyPolicyModule>();
}

}  // namespace gameplay
