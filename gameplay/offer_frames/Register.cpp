#include "gameplay/FeatureList.hpp"
#include "gameplay/offer_frames/OfferFrames.hpp"

namespace gameplay {

void RegisterOfferFrames(FeatureList& features) {
  features.Provide<RestoreAdsRewardModule, SixStageModule, ThreeStageModule>();
}

}  // namespace gameplay
