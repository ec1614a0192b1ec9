/*
 * Adds the model, the proxy and the two managers for video ads to the feature list, where only the
 * managers are given a name.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/economy/video_ads/AdsProxy.hpp"
#include "gameplay/economy/video_ads/RestoreAdsRewardModel.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"
#include "gameplay/economy/video_ads/VideoAdsSDKManager.hpp"

namespace gameplay {

void RegisterEconomyVideoAds(FeatureList& features) {
  features.Provide<RestoreAdsRewardModel>();
  features.Provide<AdsProxy>();
  features.ProvideManager<VideoAdsManager>("VideoAdsManager");
  features.ProvideManager<VideoAdsSDKManager>("VideoAdsSDKManager");
}

}  // namespace gameplay
