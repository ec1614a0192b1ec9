#include "app/Features.hpp"

#include "framework/screens/UIModuleManager.hpp"
#include "gameplay/splash_background/SplashBackground.hpp"

namespace app {

void ProvideFeatures() {
  framework::UIModuleManager& screens = framework::UIModuleManager::Instance();
  screens.Provide<gameplay::SplashBackgroundModule>("SplashBackground");
}

}  // namespace app
