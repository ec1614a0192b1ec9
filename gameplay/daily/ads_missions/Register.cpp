/*
 * Registers the ads mission model and its module with the game's features in one call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/daily/ads_missions/AdsMission.hpp"
#include "gameplay/daily/ads_missions/AdsMissionModel.hpp"

namespace gameplay {

void RegisterDailyAdsMissions(FeatureList& features) {
  features.Provide<AdsMissionModel, AdsMissionModule>();
}

}  // namespace gameplay
