/*
 * Registers the three frame screens as features, so that they can be opened.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/daily/offer_frames/OfferFrames.hpp"

namespace gameplay {

void RegisterDailyOfferFrames(FeatureList& features) {
  features.Provide<RestoreAdsRewardModule, SixStageModule, ThreeStageModule>();
}

}  // namespace gameplay
