/*
 * Puts the settings model on the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/settings/SettingModel.hpp"

namespace gameplay {

void RegisterSettings(FeatureList& features) {
  features.Provide<SettingModel>();
}

}  // namespace gameplay
