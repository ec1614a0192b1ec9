/*
 * Declares the parts that the video mission panel creates in code: a tab per group, and for a
 * group's stages a strip that owns one card each. Each part stores just an ID, index or row
 * pointer and takes the rest from AdsMissionModel when refreshed, so a changed record shows only
 * after RefreshDisplay.
 */
#pragma once
#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"

namespace gameplay {

/// A group's tab, with a countdown to the daily reset. It hides itself outside the group's time.
class AdsMissionTitleItem : public framework::EntityBase {
 public:
  void Init(int index);  ///< of AdsMissionModel::GroupIDList
  void RefreshDisplay();
  void UpdatePerSecond();

 private:
  int groupID_ = 0;
  int64_t activityStartTimestamp_ = 0;
  // Exclusive: at this second the tab either moves it on by a day or hides.
  int64_t activityEndTimestamp_ = 0;

  Bound<engine::Button> selectButton{this, "Select_Button"};
  Bound<engine::Text> titleText{this, "Select_Button/Title_Text"};
  Bound<engine::Text> timerText{this, "Select_Button/Timer_Text"};
  Bound<engine::Image> selectedImage{this, "Select_Button/Selected_Image"};
};

/// The card of one stage.
class AdsMissionStageItem : public framework::EntityBase {
 public:
  void Init(int index, const records::AdsMissionConfig& stage);
  void RefreshDisplay();

 private:
  // Counted from 0, to match the model's current stage index; the caption adds 1.
  int index_ = 0;
  // A row of the config table, not owned. RefreshDisplay dereferences it, so Init comes first.
  const records::AdsMissionConfig* stage_ = nullptr;
  framework::EntityRef<CommonRewardItemGroup> rewards_;

  Bound<engine::Text> stageText{this, "Root_CanvasGroup/Title/Stage_Text"};
  Bound<engine::Element> rewardRoot{this, "Root_CanvasGroup/RewardRoot_Transform"};
  Bound<engine::Object> checkMark{this, "Root_CanvasGroup/CheckMark_Image"};
  Bound<engine::Object> currentMark{this, "Root_CanvasGroup/Background/CurrentItem_Image"};
};

/// The horizontally scrolling cards of one group.
class AdsMissionStageScrollRect : public framework::EntityBase {
 public:
  // Appends a card per stage without clearing, so it may run only once per strip.
  void Init(int groupID);
  void RefreshDisplay();
  void JumpToCurrentIndex(float windowWidth);

 private:
  int groupID_ = 0;
  std::vector<framework::EntityRef<AdsMissionStageItem>> cards_;

  // The dot binds the strip's own object, not a child.
  Bound<engine::ScrollRect> scrollView{this, "."};
  Bound<engine::Element> grid{this, "Viewport/StageContent_GridLayoutGroup"};
};

}  // namespace gameplay
