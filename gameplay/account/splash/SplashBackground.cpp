#include "gameplay/account/splash/SplashBackground.hpp"

#include "engine/ui/Ui.hpp"
#include "framework/launch/GameLaunchManager.hpp"

namespace gameplay {

void SplashBackgroundPanel::Start() {
  versionText->text = framework::GetVersionDisplay();
  framework::GameWorld().Get<engine::Ui>().Preload("Sprites/Splash/MenuBackground");  // of the screen that follows
}

}  // namespace gameplay
