/*
 * Hands the ads mission model and its module to the feature list together.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/ads_missions/AdsMission.hpp"
#include "gameplay/ads_missions/AdsMissionModel.hpp"

namespace gameplay {

void RegisterAdsMissions(FeatureList& features) {
  features.Provide<AdsMissionModel, AdsMissionModule>();
}

}  // namespace gameplay
