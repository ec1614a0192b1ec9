/*
 * Hands the achievements model, proxy and module to the feature list in one call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/achievements/Achievement.hpp"
#include "gameplay/achievements/AchievementProxy.hpp"

namespace gameplay {

void RegisterAchievements(FeatureList& features) {
  features.Provide<AchievementModel, AchievementProxy, AchievementModule>();
}

}  // namespace gameplay
