#include "gameplay/FeatureList.hpp"
#include "gameplay/video_ads/AdsProxy.hpp"
#include "gameplay/video_ads/RestoreAdsRewardModel.hpp"
#include "gameplay/video_ads/VideoAdsManager.hpp"
#include "gameplay/video_ads/VideoAdsSDKManager.hpp"

namespace gameplay {

void RegisterVideoAds(FeatureList& features) {
  features.Provide<RestoreAdsRewardModel>();
  features.Provide<AdsProxy>();
  features.ProvideManager<VideoAdsManager>("VideoAdsManager");
  features.ProvideManager<VideoAdsSDKManager>("VideoAdsSDKManager");
}

}  // namespace gameplay
