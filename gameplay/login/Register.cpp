/*
 * Registers the modules of the login and account registration screens.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/login/LoginPanel.hpp"
#include "gameplay/login/RegisterPanel.hpp"

namespace gameplay {

void RegisterLogin(FeatureList& features) {
  features.Provide<LoginModule, RegisterModule>();
}

}  // namespace gameplay
