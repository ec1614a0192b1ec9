/*
 * Pairs a panel that animates the box with a module that passes the stage on; the panel's own
 * timer makes the hand-over, without a tap from the player.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "gameplay/economy/rewards/RewardStageModule.hpp"

namespace gameplay {

class GetRandomBoxModule;

/// A box drops in and springs open. After one second the common reward popup shows its contents.
class GetRandomBoxPanel : public framework::PanelBase {
 public:
  explicit GetRandomBoxPanel(GetRandomBoxModule& module);
  void Start() override;
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  void StartDropBoxAnimation();

  GetRandomBoxModule& module_;
  // Parent of the cover and the bottom, so moving it carries both while the cover can still lift
  // by itself.
  Bound<engine::Object> boxRoot{this, "TopWindow/BoxRoot_Transform"};
  Bound<engine::Image> coverImage{this, "TopWindow/BoxRoot_Transform/BoxCover_Image"};
  Bound<engine::Image> bottomImage{this, "TopWindow/BoxRoot_Transform/BoxBottom_Image"};
  Bound<engine::Object> burst{this, "TopWindow/Burst_Transform"};
  // Not under the box root, so it doesn't fall with the box and only grows in place.
  Bound<engine::Object> shadowRoot{this, "TopWindow/ShadowRoot_Transform"};
};

class GetRandomBoxModule
    : public RewardStageModule<GetRandomBoxPanel, GetRandomBoxModule, ShowRewardPanelType::GetRandomBoxPanel> {
 public:
  void ShowInBoxReward();
};

}  // namespace gameplay
