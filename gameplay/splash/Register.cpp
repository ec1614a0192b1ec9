#include "gameplay/FeatureList.hpp"
#include "gameplay/splash/Background.hpp"
#include "gameplay/splash/Splash.hpp"

namespace gameplay {

void RegisterSplash(FeatureList& features) {
  features.Provide<BackgroundModule, SplashModule>();
}

}  // namespace gameplay
