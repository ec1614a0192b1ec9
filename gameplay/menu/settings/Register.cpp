#include "gameplay/FeatureList.hpp"
#include "gameplay/menu/settings/SettingsPanel.hpp"

namespace gameplay {

void RegisterMenuSettings(FeatureList& features) {
  features.Provide<SettingsModule>();
  features.OnGameEnd([] {  // closing the panel saves the settings
    if (SettingsModule* settings = framework::UIModuleManager::Instance().settingsModule()) settings->ClosePanel({});
  });
}

}  // namespace gameplay
