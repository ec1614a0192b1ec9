#include "gameplay/FeatureList.hpp"
#include "gameplay/settings_screen/SettingsPanel.hpp"

namespace gameplay {

void RegisterSettingsScreen(FeatureList& features) {
  features.Provide<SettingsModule>();
  features.OnGameEnd([] {  // closing the panel saves the settings
    if (SettingsModule* settings = framework::UIModuleManager::Instance().settingsModule()) settings->ClosePanel({});
  });
}

}  // namespace gameplay
