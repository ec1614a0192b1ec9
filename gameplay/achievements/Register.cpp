#include "gameplay/FeatureList.hpp"
#include "gameplay/achievements/AchievementProxy.hpp"

namespace gameplay {

void RegisterAchievements(FeatureList& features) {
  features.Provide<AchievementProxy>();
}

}  // namespace gameplay
