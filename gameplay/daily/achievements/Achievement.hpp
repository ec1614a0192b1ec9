/*
 * Declares the achievement screen: a panel with a scrolling list of cells beside a block of
 * statistics texts, and the item that fills one cell with a tier, its progress ring, rewards and
 * claim buttons. The item takes its tier as an argument of RefreshDisplay, apart from the setup in
 * Awake, so the same item can be given another tier later. Panel and items hold tiers as pointers
 * to table rows and own none of them.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/CellList.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/daily/achievements/AchievementModel.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"

namespace gameplay {

/// One achievement's tier in progress, with its rewards and claim buttons.
class AchievementItem : public framework::EntityBase {
 public:
  void Awake() override;
  void RefreshDisplay(const records::AchievementConfig& tier);

 private:
  // A fraction from AchievementModel::GetAchievementProgress isn't capped: a count of 400 against
  // a target of 3 gives about 133.
  void ShowProgress(float fraction);
  void SetRingFill(float fraction);
  void OnClaimButtonClick();

  // Not owned. It starts null, so it can't be read before a tier has been set.
  const records::AchievementConfig* tier_ = nullptr;
  // These two refs start empty, unlike the Bound fields below, which find their nodes by path in
  // the item's layout. A node that is renamed or moved there needs its path changed here too.
  framework::EntityRef<CommonRewardItemGroup> rewards_;
  framework::EntityRef<CommonConsumeButton> adButton_;

  Bound<engine::Image> icon{this, "Ring/Icon_Image"};
  Bound<engine::Image> ringFill{this, "Ring/RingFill_Image"};
  Bound<engine::Text> progressText{this, "Ring/Progress_Text"};
  Bound<engine::Text> titleText{this, "Description/Title_Text"};
  Bound<engine::Text> contentText{this, "Description/Content_Text"};
  Bound<engine::Object> rewardRoot{this, "Button_HorizontalLayoutGroup/RewardRoot_Transform"};
  Bound<engine::Button> claimButton{this, "Button_HorizontalLayoutGroup/Claim_Button"};
  Bound<engine::Text> claimText{this, "Button_HorizontalLayoutGroup/Claim_Button/Claim_Text"};
  Bound<engine::Button> grayClaimButton{this, "Button_HorizontalLayoutGroup/GrayClaim_Button"};
  Bound<engine::Object> adsRoot{this, "Button_HorizontalLayoutGroup/AdsRoot_RectTransform"};
};

/// The unfinished achievements beside the player's statistics.
class AchievementPanel : public framework::PanelBase {
 public:
  explicit AchievementPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}) {}
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;
  void UpdatePerSecond() override;

 private:
  void RefreshList();
  void RefreshStatistics();

  // Copying the vector copies only the pointers; the rows stay in the table.
  std::vector<const records::AchievementConfig*> tiers_;  ///< a copy: a push may shorten the model's list at any time
  framework::CellList<AchievementItem> cells_;

// The compiler joins adjacent literals, so this prefix and the string after it form one path. The
// #undef below keeps the macro from leaking into files that include this header.
#define STATISTIC "LeftWindow/LeftInfo/VerticalLayout/"
  Bound<engine::LoopVerticalScrollRect> list{this, "BottomWindow/Item_LoopVerticalScrollRect"};
  Bound<engine::Object> allCompleted{this, "BottomWindow/AllCompletedRoot_Transform"};
  Bound<engine::Text> goldText{this, STATISTIC "Trophy/HorizontalLayout/GoldMedal/GoldMedalCount_Text"};
  Bound<engine::Text> silverText{this, STATISTIC "Trophy/HorizontalLayout/SilverMedal/SilverMedalCount_Text"};
  Bound<engine::Text> bronzeText{this, STATISTIC "Trophy/HorizontalLayout/BronzeMedal/BronzeMedalCount_Text"};
  Bound<engine::Text> carsText{this, STATISTIC "VehicleCount_Transform/VehicleCount_Text"};
  Bound<engine::Text> playTimeText{this, STATISTIC "GamePlayTime_Transform/GamePlayTime_Text"};
  Bound<engine::Text> mileageText{this, STATISTIC "Milestone_Transform/Milestone_Text"};
#undef STATISTIC
};

// Adds nothing to the template, but gives registration a type of its own to name.
class AchievementModule : public framework::PanelModule<AchievementPanel> {};

}  // namespace gameplay
