/*
 * Runs one rewarded video at a time, from the tap to the callbacks. LoadAndShowVideoAds stores the
 * callbacks, locks the screen and shows the loaded ad or loads one first. Reward, failure and
 * close all go through EndShow, which acts on the first of them only: it unlocks the screen and
 * schedules the next preload. Loading and showing meet in isShowRequested_, so a show can take
 * over a preload that is under way.
 */
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/constants/AnalyticsEventConst.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/economy/consume/ConsumeModel.hpp"
#include "gameplay/economy/video_ads/VideoAdsSDKManager.hpp"
#include "platform/AnalyticsManager.hpp"

namespace gameplay {

namespace LogUtils = framework::LogUtils;
using framework::AnalyticsEventConst;
using platform::AnalyticsManager;

bool VideoAdsManager::IsSDKAvailable() const {
  return VideoAdsSDKManager::Instance().IsSDKInitSuccess();
}

// In the editor an ad always counts as loaded, so PreloadAd never asks the SDK for one there.
bool VideoAdsManager::IsAdLoadSuccess() const {
  return framework::AppReleaseMode::isEditor || isAdLoadSuccess_;
}

int VideoAdsManager::GetTodayWatchedCount(ModuleType type) const {
  const auto& counts = CurrentPlayer().adsdata().mapadsinfo().infomap();
  return records::ValueOf(counts, static_cast<int>(type)).todaywatchedcount();
}

// A type without a row gets a high limit, but IsAdOpenByType still refuses it for want of the row.
int VideoAdsManager::GetMaxCountPerDay(ModuleType type) const {
  constexpr int kWithoutRow = 999;
  const records::ConsumeModuleConfig* row = ConsumeModel::Instance().GetConsumeModuleConfigByType(type);
  return row ? row->maxadcountperday() : kWithoutRow;
}

bool VideoAdsManager::IsAdOpenByType(ModuleType type) const {
  if (!IsSDKAvailable()) {
    LogUtils::Info("SDK没初始化成功, 不开启");
    return false;
  }
  if (IsAdCountReachLimit(type)) {
    LogUtils::Info("daily video limit reached for", records::NameOf(type));
    return false;
  }
  if (ConsumeModel::Instance().GetConsumeModuleConfigByType(type)) return true;
  LogUtils::Info("consumeModuleType对应的广告配置不存在, 不开启, consumeModuleType: ", records::NameOf(type));
  return false;
}

// ---- loading ----

void VideoAdsManager::PreloadAd() {
  if (!IsSDKAvailable()) return LogUtils::Info("SDK不可用，不加载");
  if (IsAdLoadSuccess()) return LogUtils::Info("广告已经预加载成功，不执行");
  LogUtils::Info("预加载广告");
  Load();
}

void VideoAdsManager::SchedulePreload(float seconds) {
  engine::Tweens& tweens = framework::GameWorld().Get<engine::Tweens>();
  // Stopping the old timer leaves one preload pending at most.
  tweens.Stop(preloadTimer_);
  preloadTimer_ = tweens.Call(
      seconds, [this] { PreloadAd(); }, *this);
}

void VideoAdsManager::Load() {
  if (std::exchange(isLoading_, true)) return;  // a show waits for the load that is under way
  VideoAdsSDKManager::Instance().admobRewardLoad(
      AdUnitID, [this] { OnAdLoadSuccess(); }, [this] { OnAdLoadFailed(); });
}

// Looks at the request only now, so a show that came in while a preload was running is served by
// it.
void VideoAdsManager::OnAdLoadSuccess() {
  isLoading_ = false;
  isAdLoadSuccess_ = true;
  retryDelay_ = kFirstRetryDelay;
  if (isShowRequested_)
    ShowAd();
  else
    framework::Send(framework::CoreMessageID::VideoAdsLoadSuccess);
}

void VideoAdsManager::OnAdLoadFailed() {
  constexpr float kMaxRetryDelay = 120;  // s
  isLoading_ = false;
  // Someone is waiting for this load, so the failure is reported instead of retried. EndShow
  // schedules the next preload, and the retry pause stays as it is.
  if (isShowRequested_) return ExecuteFailedCallback();
  SchedulePreload(retryDelay_);
  // Takes effect from the next failure. A pause of 70 s would be followed by 120, not 140.
  retryDelay_ = std::min(retryDelay_ * 2, kMaxRetryDelay);
}

// ---- showing ----

void VideoAdsManager::LoadAndShowVideoAds(Callback successCallback, Callback failedCallback, Callback closeCallback,
                                          Callback sdkErrorCallback) {
  AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::VideoAdsClick);
  if (!IsSDKAvailable()) {
    AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::VideoAdsClickSDKFailed);
    LogUtils::Warning("SDK不可用");
    return CallOnce(failedCallback);
  }
  if (!successCallback) LogUtils::Info("调用展示广告但是没传回调，是预加载的，不调用展示");
  // A second request is turned away before anything is stored, so the callbacks of the one in
  // progress survive.
  if (!successCallback || isShowRequested_) return CallOnce(failedCallback);

  IsAdGetReward = false;
  isShowRequested_ = true;
  adSuccessCallback_ = std::move(successCallback);
  adFailedCallback_ = std::move(failedCallback);
  adCloseCallback_ = std::move(closeCallback);
  sdkErrorCallback_ = std::move(sdkErrorCallback);
  // Stays locked until EndShow, so every way out from here has to reach it.
  framework::NetworkLoadingManager::Instance().ShowLoadingImmediatelyAndLock();
  if (framework::AppReleaseMode::isEditor) {
    LogUtils::Warning("编辑器下默认返回成功");
    return ExecuteSuccessCallback();
  }
  if (isAdLoadSuccess_)
    ShowAd();
  else
    Load();
}

void VideoAdsManager::ShowAd() {
  AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::VideoAdsShow);
  LogUtils::Info("调用广告展示");
  const auto onOpened = [] {
    AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::VideoAdsSuccess);
    LogUtils::Info("广告展示成功");
  };
  VideoAdsSDKManager::Instance().admobRewardShow({.opened = onOpened,
                                                  .failed = [this] { OnAdShowFailed(); },
                                                  .clicked = [] { LogUtils::Info("点击了广告"); },
                                                  .closed = [this] { OnAdClosed(); },
                                                  .rewarded = [this] { OnAdReward(); }});
}

void VideoAdsManager::OnAdReward() {
  LogUtils::Info("可领取广告奖励");
  IsAdGetReward = true;
  ExecuteSuccessCallback();
}

void VideoAdsManager::OnAdShowFailed() {
  AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::VideoAdsFailed);
  LogUtils::Info("广告展示失败");
  ExecuteFailedCallback();
}

// After a reward, EndShow does nothing here. If the video was cut short, this ends the show, and
// neither success nor failure is reported.
void VideoAdsManager::OnAdClosed() {
  LogUtils::Info("广告关闭");
  EndShow();
  CallOnce(adCloseCallback_);
}

void VideoAdsManager::ExecuteSuccessCallback() {
  // Unlocks before the callback runs, so that an overlay raised by the callback stays up.
  EndShow();
  CallOnce(adSuccessCallback_);
}

void VideoAdsManager::ExecuteFailedCallback() {
  EndShow();
  // The SDK error is reported before the general failure, for a failed load as for a failed show.
  CallOnce(sdkErrorCallback_);
  CallOnce(adFailedCallback_);
}

void VideoAdsManager::EndShow() {
  constexpr float kPreloadDelay = 1;  // s
  // The close that follows a reward must not remove the overlay of the request that reports the video.
  if (!std::exchange(isShowRequested_, false)) return;
  // Whether shown or failed, the ad is spent, and the next show has to wait for a new load.
  isAdLoadSuccess_ = false;
  framework::NetworkLoadingManager::Instance().UnlockAndCloseLoadingImmediately();
  SchedulePreload(kPreloadDelay);
}

}  // namespace gameplay
