/*
 * Draws the hint and the bar from DownloadProgressModel, whose messages trigger a refresh. A
 * higher target starts a slow glide towards it, and a target of 1 a quick one that closes the
 * module at its end.
 */
#include "gameplay/account/download_progress/DownloadProgress.hpp"

#include "framework/launch/GameLaunchManager.hpp"
#include "gameplay/account/download_progress/DownloadProgressModel.hpp"

namespace gameplay {

void DownloadProgressPanel::Awake() {
  progressFillImage->fillAmount = 0;
  versionText->text = framework::GetVersionDisplay();
}

void DownloadProgressPanel::RefreshPanel(const framework::MessageParams& /*parameters*/) {
  const DownloadProgressModel& model = DownloadProgressModel::Instance();
  hintText->text = model.HintContent;
  const float target = model.ProgressValue;
  // A refresh that changes only the hint ends here, so it doesn't restart a running glide.
  if (target == lastProgressValue_) return;
  // An older glide would go on writing fillAmount and fight the new value.
  KillAllTweens();
  if (target < lastProgressValue_) {
    progressFillImage->fillAmount = target;
    return;
  }
  lastProgressValue_ = target;
  constexpr float kGlideSeconds = 5;  // slow, so that the bar still moves while the next file is on its way
  constexpr float kFinishSeconds = 0.5f;
  const auto glide = [&](float seconds, engine::Ease ease) {
    return engine::Change<&engine::Image::fillAmount>(*progressFillImage, target, seconds, ease);
  };
  if (target < 1)
    Play(glide(kGlideSeconds, engine::Ease::OutSine));
  else
    Play(glide(kFinishSeconds, engine::Ease::Linear).Then([this] { Module.OnCloseClick(); }));
}

}  // namespace gameplay
