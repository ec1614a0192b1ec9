#include "gameplay/FeatureList.hpp"
#include "gameplay/base/settings/SettingModel.hpp"

namespace gameplay {

void RegisterBaseSettings(FeatureList& features) {
  features.Provide<SettingModel>();
}

}  // namespace gameplay
