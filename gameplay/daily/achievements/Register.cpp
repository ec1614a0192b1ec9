/*
 * Adds the achievement model, proxy and panel module to the game's feature list in one call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/daily/achievements/Achievement.hpp"
#include "gameplay/daily/achievements/AchievementProxy.hpp"

namespace gameplay {

void RegisterDailyAchievements(FeatureList& features) {
  features.Provide<AchievementModel, AchievementProxy, AchievementModule>();
}

}  // namespace gameplay
