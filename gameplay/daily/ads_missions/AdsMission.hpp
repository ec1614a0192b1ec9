/*
 * Declares the video mission panel, which ties together the group tabs, one strip of stage cards
 * per group, and the progress, reward and watch button of the current stage. The model holds the
 * selected group and the stage logic; the panel keeps only what is on screen, such as the last
 * count shown for each group, which decides whether the bar animates.
 */
#pragma once
#include <map>

#include "framework/screens/PanelModule.hpp"
#include "gameplay/daily/ads_missions/AdsMissionItems.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"

namespace gameplay {

/// The rewarded-video missions: a tab per group, the selected group's stages, and the progress of its current stage.
class AdsMissionPanel : public framework::PanelBase {
 public:
  explicit AdsMissionPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}) {}
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;
  void UpdatePerSecond() override;

 private:
  void ShowStrip(int groupID);
  void RefreshProgressDisplay(const records::AdsMissionConfig& stage);
  void ShowProgress(bool isAnimated);
  void OnWatchAdsSuccess();

  // Videos watched within the current stage, not over the whole day.
  int numerator_ = 0;
  // Kept at 1 or more, because ShowProgress divides by it.
  int denominator_ = 1;
  std::map<int, int> lastUIShowingWatchedCountDic_;  ///< by group ID: the videos that its bar shows as watched
  std::map<int, framework::EntityRef<AdsMissionStageScrollRect>> stageScrollRectDic_;  ///< by group ID
  // In the order of AdsMissionModel::GroupIDList, since each tab is initialised with its index
  // there.
  std::vector<framework::EntityRef<AdsMissionTitleItem>> tabs_;
  framework::EntityRef<CommonRewardItemGroup> rewards_;
  framework::EntityRef<CommonConsumeButton> watchButton_;

#define PROGRESS_INFO "BottomWindow/RightRoot_Transform/ProgressInfo_Transform/"
  Bound<engine::Object> tabRoot{
      this, "BottomWindow/LeftRoot_Transform/Title_ScrollRect/Viewport/TitleContent_VerticalLayoutGroup"};
  Bound<engine::Element> rightRoot{this, "BottomWindow/RightRoot_Transform"};
  Bound<engine::Object> stripRoot{this, "BottomWindow/RightRoot_Transform/ScrollRectRoot_Transform"};
  Bound<engine::Image> progressFill{this, PROGRESS_INFO "Progress/ProgressFill_Image"};
  Bound<engine::Text> progressText{this, PROGRESS_INFO "Progress/Progress_Text"};
  Bound<engine::Object> rewardRoot{this, PROGRESS_INFO "RewardRoot_Transform"};
  // Either this or doneNote is active, never both: the note takes the button's place when no video
  // can be watched.
  Bound<engine::Object> watchButtonRoot{this, PROGRESS_INFO "AdsButtonRoot_Transform"};
  Bound<engine::Object> doneNote{this, PROGRESS_INFO "Done_Text"};
#undef PROGRESS_INFO
};

class AdsMissionModule : public framework::PanelModule<AdsMissionPanel> {};

}  // namespace gameplay
