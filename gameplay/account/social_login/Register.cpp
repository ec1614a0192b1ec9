/*
 * Registers FacebookLoginManager with the feature list as a manager under its own name.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/social_login/FacebookLoginManager.hpp"

namespace gameplay {

void RegisterAccountSocialLogin(FeatureList& features) {
  features.ProvideManager<FacebookLoginManager>("FacebookLoginManager");
}

}  // namespace gameplay
