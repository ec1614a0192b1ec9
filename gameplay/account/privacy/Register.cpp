#include "gameplay/FeatureList.hpp"
#include "gameplay/account/privacy/PrivacyPolicy.hpp"

namespace gameplay {

void RegisterAccountPrivacy(FeatureList& features) {
  features.Provide<PrivacyPolicyModule>();
}

}  // namespace gameplay
