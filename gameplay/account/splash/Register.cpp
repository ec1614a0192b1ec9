/*
 * Hands the three splash modules to the feature list in a single Provide call and opens none
 * itself.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/splash/Background.hpp"
#include "gameplay/account/splash/Splash.hpp"
#include "gameplay/account/splash/SplashBackground.hpp"

namespace gameplay {

void RegisterAccountSplash(FeatureList& features) {
  features.Provide<BackgroundModule, SplashModule, SplashBackgroundModule>();
}

}  // namespace gameplay
