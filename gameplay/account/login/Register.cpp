/*
 * Provides the modules of the login form and the registration form to the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/login/LoginPanel.hpp"
#include "gameplay/account/login/RegisterPanel.hpp"

namespace gameplay {

void RegisterAccountLogin(FeatureList& features) {
  features.Provide<LoginModule, RegisterModule>();
}

}  // namespace gameplay
