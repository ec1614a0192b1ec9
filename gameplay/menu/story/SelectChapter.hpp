/*
 * Lays out the choice of a chapter as two parallel grids, one for tiles and one for rewards, whose
 * items are paired by chapter in the panel's columns. The items keep no chapter state of their
 * own: each Init reads it from the models and writes it into widgets bound by path. The panel
 * makes the items once and runs Init again at each refresh.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// A chapter's tile: its number and progress, or a lock.
class SelectChapterItem : public framework::EntityBase {
 public:
  // Can be called again on the same item; each call replaces the click handler.
  void Init(int chapterID);

 private:
  Bound<engine::Button> selectButton{this, "Select_Button"};
  Bound<engine::Image> bGImage{this, "Select_Button/BG_Image"};
  // Shown in turn with lockedLayer. The number and the name lie inside it, so a locked chapter
  // hides them.
  Bound<engine::Object> normalLayer{this, "Select_Button/NormalLayer_Transform"};
  Bound<engine::Text> chapterText{this, "Select_Button/NormalLayer_Transform/Chapter_Text"};
  Bound<engine::Text> chapterNameText{this, "Select_Button/NormalLayer_Transform/ChapterName_Text"};
  Bound<engine::Object> lockedLayer{this, "Select_Button/LockedLayer_Transform"};
  Bound<engine::Object> selectedImage{this, "Selected_Image"};
  // Lies outside both layers, so a locked chapter shows its progress too.
  Bound<engine::Image> progressFillImage{this, "ProgressRoot_Transform/Progress_Transform/ProgressFill_Image"};
  Bound<engine::Text> progressText{this, "ProgressRoot_Transform/Progress_Text"};
};

/// The reward for finishing every event of a chapter: still to earn, ready to claim, or claimed.
class SelectChapterRewardItem : public framework::EntityBase {
 public:
  void Init(int chapterID);

 private:
  // Dims the item while there is nothing to claim. The button still takes clicks then, to tell the
  // player why.
  Bound<engine::CanvasGroup> rootCanvasGroup{this, "Root_CanvasGroup"};
  Bound<engine::Button> claimButton{this, "Root_CanvasGroup/Claim_Button"};
  Bound<engine::Object> availableImage{this,
                                       "Root_CanvasGroup/Claim_Button/NormalLayer_Transform/RewardAvailable_Image"};
  Bound<engine::Object> unavailableImage{this,
                                         "Root_CanvasGroup/Claim_Button/NormalLayer_Transform/RewardUnavailable_Image"};
  Bound<engine::Object> claimedImage{this, "Root_CanvasGroup/Claim_Button/NormalLayer_Transform/RewardClaimed_Image"};
};

/// The chapters of the career, each with its reward below it.
class SelectChapterPanel : public framework::PanelBase {
 public:
  explicit SelectChapterPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer}) {}
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void RegisterListener() override;
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  // Holds the ID beside its two items, so a refresh needn't ask for the chapter list again.
  struct Column {
    int chapterID;
    framework::EntityRef<SelectChapterItem> chapter;
    framework::EntityRef<SelectChapterRewardItem> reward;
  };
  std::vector<Column> columns_;
  Bound<engine::Object> chapterGrid{this, "BottomWindow/ChapterItem_GridLayoutGroup"};
  Bound<engine::Object> comingSoon{this, "BottomWindow/ChapterItem_GridLayoutGroup/ComingSoon_Transform"};
  Bound<engine::Button> comingSoonButton{
      this, "BottomWindow/ChapterItem_GridLayoutGroup/ComingSoon_Transform/ComingSoon_Button"};
  // Filled in the same order as chapterGrid, which keeps each reward in line with its tile.
  Bound<engine::Object> rewardGrid{this, "BottomWindow/ChapterRewardItem_GridLayoutGroup"};
};

// Adds nothing to its base, as the choice itself is kept in RaceEventModel.
class SelectChapterModule : public framework::PanelModule<SelectChapterPanel> {};

}  // namespace gameplay
