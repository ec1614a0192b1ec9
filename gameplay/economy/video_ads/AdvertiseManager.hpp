#pragma once
#include "framework/utils/LogUtils.hpp"
#include "gameplay/economy/video_ads/VideoAdsSDKManager.hpp"

namespace gameplay {

/// Holds the callbacks for other kinds of advertisement. No service stands behind it and nothing calls it.
class AdvertiseManager : public framework::ManagerSingleton<AdvertiseManager> {
 public:
  void LoadAndShowAds(framework::Callback success, framework::Callback failed) {
    framework::LogUtils::Info();
    finalSuccessCallback_ = std::move(success);
    finalFailedCallback_ = std::move(failed);
  }
  void ExecuteSuccessCallback() {
    framework::LogUtils::Info("广告观看成功，执行回调");
    CallOnce(finalSuccessCallback_);
  }
  void ExecuteFailedCallback() {
    framework::LogUtils::Info("广告观看失败，执行回调");
    CallOnce(finalFailedCallback_);
  }

 private:
  framework::Callback finalSuccessCallback_;
  framework::Callback finalFailedCallback_;
};

}  // namespace gameplay
