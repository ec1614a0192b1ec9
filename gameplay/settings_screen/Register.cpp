#include "gameplay/FeatureList.hpp"
#include "gameplay/settings_screen/SettingsPanel.hpp"

namespace gameplay {

void RegisterSettingsScreen(FeatureList& features) {
  features.Provide<SettingsModule>();
  features.AddComponents<SaveSettingsOnQuit>();
}

}  // namespace gameplay
