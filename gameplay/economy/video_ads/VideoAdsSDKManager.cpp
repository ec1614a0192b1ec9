/*
 * Passes load and show requests to a replaceable ad service and reports the outcome through stored
 * callbacks. InitSDK installs the service, and its completion starts a preload. A load ends in
 * OnLoadFinished; a show either fails at once or runs through the events handed to the service.
 * Loads and shows keep their callbacks in separate members, where a new request replaces those of
 * the one before. The service must be installed before the first load or show, since both use it
 * directly.
 */
#include "gameplay/economy/video_ads/VideoAdsSDKManager.hpp"

#include "framework/constants/AnalyticsEventConst.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"
#include "gameplay/economy/video_ads/VideoInterlude.hpp"
#include "platform/AnalyticsManager.hpp"

namespace gameplay {

namespace LogUtils = framework::LogUtils;
using framework::AnalyticsEventConst;
using platform::AnalyticsManager;

void VideoAdsSDKManager::Init() {
  if (!framework::AppReleaseMode::isEditor) InitSDK(std::make_unique<InterludeAdService>());
}

void VideoAdsSDKManager::InitSDK(std::unique_ptr<RewardedAdService> service) {
  LogUtils::Info("initialising the video SDK");
  // The flag is cleared and the service stored before Initialize, which may finish inside the
  // call, as InterludeAdService does. Clearing the flag afterwards would undo that success.
  isSDKInitSuccess_ = false;
  service_ = std::move(service);
  service_->Initialize([this] { OnSDKInitFinished(); });
}

bool VideoAdsSDKManager::IsSDKInitSuccess() const {
  return framework::AppReleaseMode::isEditor || isSDKInitSuccess_;
}

void VideoAdsSDKManager::OnSDKInitFinished() {
  LogUtils::Info("the video SDK is ready");
  isSDKInitSuccess_ = true;
  VideoAdsManager::Instance().PreloadAd();
}

void VideoAdsSDKManager::admobRewardLoad(const std::string& adUnitID, framework::Callback success,
                                         framework::Callback failed) {
  LogUtils::Info("loading a video");
  // Both callbacks are in place before Load, because a service may answer before it returns.
  loadSuccessCallback_ = std::move(success);
  loadFailedCallback_ = std::move(failed);
  service_->Load(adUnitID, [this](const std::string& error) { OnLoadFinished(error); });
}

void VideoAdsSDKManager::OnLoadFinished(const std::string& error) {
  if (error.empty()) {
    LogUtils::Info("视频广告加载成功");
    // CallOnce empties the slot first, so a callback that starts another load doesn't lose the new
    // one's callbacks.
    return CallOnce(loadSuccessCallback_);
  }
  LogUtils::Error("加载广告失败, error : ", error);
  LogUtils::Info("视频广告加载失败", error);
  CallOnce(loadFailedCallback_);
}

void VideoAdsSDKManager::admobRewardShow(RewardedAdService::ShowEvents events) {
  AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::AdmobVideoAdsShow);
  showCallbacks_ = std::move(events);
  // The events are stored before this check so that OnShowFailed has a callback to run.
  if (!service_->CanShow()) return OnShowFailed();

  // The returned handler refers to the member itself, not to a copy, so CallOnce can empty it and
  // a repeated event only logs again.
  const auto forward = [](std::vector<const char*> logLines, framework::Callback& slot) {
    return [logLines, &slot] {
      for (const char* line : logLines) LogUtils::Info(line);
      CallOnce(slot);
    };
  };
  const auto onOpened = [this] {
    LogUtils::Info("Rewarded ad full screen content opened.");
    AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::AdmobVideoAdsSuccess);
    CallOnce(showCallbacks_.opened);
  };
  const auto onPaid = [](int64_t micros, const std::string& currency) {
    LogUtils::Info("Rewarded ad paid " + std::to_string(micros) + " " + currency + ".");
    LogUtils::Info("视频广告计费", micros);
  };
  service_->Show(
      {.opened = onOpened,
       .failed = [this] { OnShowFailed(); },
       .clicked = forward({"Rewarded ad was clicked.", "视频广告观看点击"}, showCallbacks_.clicked),
       .closed = forward({"Rewarded ad full screen content closed.", "视频广告观看关闭"}, showCallbacks_.closed),
       .rewarded = forward({"视频广告观看奖励"}, showCallbacks_.rewarded),
       .impression = [] { LogUtils::Info("Rewarded ad recorded an impression."); },
       .paid = onPaid});
}

// Serves both a refusal before the show and a failure reported by the service, so analytics counts
// either one.
void VideoAdsSDKManager::OnShowFailed() {
  AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::AdmobVideoAdsFailed);
  LogUtils::Info("视频广告观看失败");
  CallOnce(showCallbacks_.failed);
}

}  // namespace gameplay
