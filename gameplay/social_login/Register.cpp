#include "gameplay/FeatureList.hpp"
#include "gameplay/social_login/FacebookLoginManager.hpp"

namespace gameplay {

void RegisterSocialLogin(FeatureList& features) {
  features.ProvideManager<FacebookLoginManager>("FacebookLoginManager");
}

}  // namespace gameplay
