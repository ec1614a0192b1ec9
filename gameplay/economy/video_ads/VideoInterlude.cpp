/*
 * Plays a short timed overlay in the role of a rewarded ad. Show creates a new VideoInterlude on
 * the loading layer and hands it the events. The finished countdown, the close button, Escape and
 * the gamepad's B lead to End, where the first to arrive decides whether there is a reward. The
 * reward and close events wait until the fade-out is done.
 */
#include "gameplay/economy/video_ads/VideoInterlude.hpp"

#include <cmath>

#include "engine/input/Input.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/effects/ButtonEffects.hpp"
#include "framework/screens/UICanvasManager.hpp"

namespace gameplay {

namespace {

constexpr float kInterludeSeconds = 6;  // the server refuses reports that are less than 5 s apart
constexpr float kInterludeFade = 0.2f;  // s

constexpr const char* kInterludePictures[] = {"LevelMap_GreenLands", "LevelMap_OceanCityExpressWay", "LevelMap_Iceland",
                                              "LevelMap_OceanCityInnerStreet"};
constexpr const char* kDrivingTips[] = {
    "Brake in a straight line, then turn in.",
    "Slow in, fast out: exit speed carries down the whole straight.",
    "Save your boost for the exit of a slow corner.",
    "Use the full width of the road: outside, apex, outside.",
    "Look through the corner, not at your bonnet.",
    "A tap of the handbrake helps in hairpins, and nowhere else.",
    "If the car runs wide, lift off instead of steering more.",
};

}  // namespace

void InterludeAdService::Show(ShowEvents events) {
  engine::Object& layer = framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::LoadingLayer);
  framework::MakeEntity<VideoInterlude>(layer)->Init(showCount_++, std::move(events));
}

void VideoInterlude::Init(int showIndex, RewardedAdService::ShowEvents events) {
  events_ = std::move(events);
  gameObject->name = "VideoInterlude";
  // Picture and tip wrap at the length of their own lists: with 4 pictures and 7 tips, index 5
  // gives picture 1 and tip 5, and the same pair returns after 28 shows.
  const auto index = static_cast<size_t>(showIndex);
  picture->picture = framework::ResourcesManager::Instance().LoadSprite(
      std::string("Sprites/LevelMapPreview/") + kInterludePictures[index % std::size(kInterludePictures)]);
  tipText->text = kDrivingTips[index % std::size(kDrivingTips)];
  framework::AddButtonEffects(*gameObject);
  OnClick(closeButton, [this] { End(false); });

  content->alpha = 0;
  Play(engine::Change<&engine::CanvasGroup::alpha>(*content, 1, kInterludeFade));
  Play(engine::Tween({}, kInterludeSeconds, engine::Ease::Linear, [this](float fraction) {
         ShowProgress(fraction);
       }).Then([this] { End(true); }));
  events_.opened();
}

void VideoInterlude::ShowProgress(float fraction) {
  constexpr float kPan = 0.3f;  // of the part of the picture that is cropped away
  // The countdown tween may still run during the fade-out; text, picture and keys are left alone
  // then.
  if (isEnding_) return;
  // Rounds up and stops at 1: at fraction 0.75 there are 1.5 s left, shown as 2, and at fraction 1
  // the result 0 is shown as 1.
  const int secondsLeft = std::max(1, static_cast<int>(std::ceil((1 - fraction) * kInterludeSeconds)));
  countdownText->text = "Reward in " + std::to_string(secondsLeft);
  progressImage->fillAmount = fraction;
  // The vertical share goes from 0.35 at the start to 0.65 at the end.
  picture->cover = {0.5f, 0.5f + kPan * (fraction - 0.5f)};

  const engine::Input& input = framework::GameWorld().Get<engine::Input>();
  if (input.WentDown(engine::Key::Escape) || input.WentDown(engine::Key::PadB)) End(false);
}

void VideoInterlude::End(bool isRewarded) {
  // Closing during the fade after a full countdown can't take the reward away, and a countdown
  // that ends after an early close can't grant one.
  if (std::exchange(isEnding_, true)) return;
  // Reporting after the fade also keeps the key that closed this from reaching the screen below.
  Play(engine::Change<&engine::CanvasGroup::alpha>(*content, 0, kInterludeFade).Then([this, isRewarded] {
    // Taken out of the member first, so the handlers that run after Destroy don't depend on this
    // object. The reward is reported before the close.
    const RewardedAdService::ShowEvents events = std::move(events_);
    Destroy();
    if (isRewarded) events.rewarded();
    events.closed();
  }));
}

}  // namespace gameplay
