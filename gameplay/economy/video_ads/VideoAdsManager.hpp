#pragma once
#include "engine/tween/Tweens.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

/// The rewarded-video flow: daily limits, preloading, and a show behind the locked busy overlay. It grants nothing:
/// the caller reports a watched video through AdsProxy.
class VideoAdsManager : public framework::ManagerSingleton<VideoAdsManager> {
 public:
  using Callback = framework::Callback;
  using ModuleType = records::ConsumeModuleType;

  bool IsSDKAvailable() const;
  bool IsAdLoadSuccess() const;  ///< a video is ready; "VideoAdsLoadSuccess" announces it
  bool IsAdOpenByType(ModuleType type) const;
  int GetTodayWatchedCount(ModuleType type) const;
  int GetMaxCountPerDay(ModuleType type) const;
  bool IsAdCountReachLimit(ModuleType type) const { return GetTodayWatchedCount(type) >= GetMaxCountPerDay(type); }

  void PreloadAd();
  /// Each callback runs at most once. A video that is cut short runs only `closeCallback`. A call without
  /// `successCallback`, or during another show, fails at once.
  void LoadAndShowVideoAds(Callback successCallback, Callback failedCallback = {}, Callback closeCallback = {},
                           Callback sdkErrorCallback = {});

  std::string AdUnitID;        ///< names the game to the ad network; a setting, never logged
  bool IsAdGetReward = false;  ///< of the last show

 private:
  static constexpr float kFirstRetryDelay = 2;  ///< s

  void Load();
  void OnAdLoadSuccess();
  void OnAdLoadFailed();
  void ShowAd();
  void OnAdReward();
  void OnAdShowFailed();
  void OnAdClosed();
  void ExecuteSuccessCallback();
  void ExecuteFailedCallback();
  void EndShow();
  void SchedulePreload(float seconds);

  Callback adSuccessCallback_;
  Callback adFailedCallback_;
  Callback adCloseCallback_;
  Callback sdkErrorCallback_;
  bool isAdLoadSuccess_ = false;
  bool isLoading_ = false;
  bool isShowRequested_ = false;  ///< the overlay is locked
  float retryDelay_ = kFirstRetryDelay;
  engine::Playing preloadTimer_;
};

}  // namespace gameplay
