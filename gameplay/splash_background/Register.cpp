#include "gameplay/FeatureList.hpp"
#include "gameplay/splash_background/SplashBackground.hpp"

namespace gameplay {

void RegisterSplashBackground(FeatureList& features) {
  features.Provide<SplashBackgroundModule>();
}

}  // namespace gameplay
