#pragma once
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/economy/video_ads/RewardedAdService.hpp"

namespace gameplay {

/// What plays in place of a video advertisement: a track picture, a driving tip and a countdown, above the busy
/// overlay.
class VideoInterlude : public framework::EntityBase {
 public:
  void Init(int showIndex, RewardedAdService::ShowEvents events);

 private:
  void ShowProgress(float fraction);
  void End(bool isRewarded);

  RewardedAdService::ShowEvents events_;
  bool isEnding_ = false;
  Bound<engine::CanvasGroup> content{this, "Content_CanvasGroup"};
  Bound<engine::Image> picture{this, "Content_CanvasGroup/Picture_Image"};
  Bound<engine::Text> tipText{this, "Content_CanvasGroup/Safe/Tip/Tip_Text"};
  Bound<engine::Text> countdownText{this, "Content_CanvasGroup/Safe/Top/Countdown/Countdown_Text"};
  Bound<engine::Image> progressImage{this, "Content_CanvasGroup/Safe/Progress/Value_Image"};
  Bound<engine::Button> closeButton{this, "Content_CanvasGroup/Safe/Top/Close_Button"};
};

/// The built-in stand-in for an advertising SDK. It needs no network, so it is always ready.
class InterludeAdService : public RewardedAdService {
 public:
  void Initialize(framework::Callback onDone) override { onDone(); }
  void Load(const std::string& /*adUnitID*/, std::function<void(const std::string& error)> onDone) override {
    onDone("");
  }
  bool CanShow() const override { return true; }
  void Show(ShowEvents events) override;

 private:
  int showCount_ = 0;
};

}  // namespace gameplay
