#include "gameplay/splash_background/SplashBackground.hpp"

#include "framework/launch/GameLaunchManager.hpp"

namespace gameplay {

void SplashBackgroundPanel::Start() {
  versionText->text = framework::GetVersionDisplay();
}

}  // namespace gameplay
