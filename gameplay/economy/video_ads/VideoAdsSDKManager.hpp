#pragma once
#include <memory>

#include "framework/Singleton.hpp"
#include "gameplay/economy/video_ads/RewardedAdService.hpp"

namespace gameplay {

/// Wraps the rewarded-video SDK: adds logging and analytics, and guarantees that each callback runs at most once.
class VideoAdsSDKManager : public framework::ManagerSingleton<VideoAdsSDKManager> {
 public:
  void Init() override;                                      ///< with the built-in interlude
  void InitSDK(std::unique_ptr<RewardedAdService> service);  ///< tests pass a scripted one
  bool IsSDKInitSuccess() const;

  void admobRewardLoad(const std::string& adUnitID, framework::Callback success, framework::Callback failed);
  void admobRewardShow(RewardedAdService::ShowEvents events);

 private:
  void OnSDKInitFinished();
  void OnLoadFinished(const std::string& error);
  void OnShowFailed();

  std::unique_ptr<RewardedAdService> service_;
  bool isSDKInitSuccess_ = false;
  framework::Callback loadSuccessCallback_;
  framework::Callback loadFailedCallback_;
  RewardedAdService::ShowEvents showCallbacks_;
};

/// Clears the callback, then calls it if it was set.
inline void CallOnce(framework::Callback& slot) {
  if (const framework::Callback callback = std::exchange(slot, {})) callback();
}

}  // namespace gameplay
