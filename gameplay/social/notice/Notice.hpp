/*
 * Declares the notice screen: its panel, the two kinds of item in it, and the module that decides
 * whether it opens. An item needs Init once before any RefreshDisplay, which dereferences the
 * notice pointer set there. The title and content items of a notice do not know each other; they
 * agree through the selection kept in NoticeModel.
 */
#pragma once
#include "framework/screens/PanelModule.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"
#include "gameplay/social/notice/NoticeModel.hpp"

namespace gameplay {

/// A row of the notice list.
class NoticeTitleItem : public framework::EntityBase {
 public:
  void Init(const records::NoticeConfig& notice);
  void RefreshDisplay();

 private:
  // Compared by address with the model's selection, so it must point to the listed notice itself;
  // a copy would never count as selected.
  const records::NoticeConfig* notice_ = nullptr;
  Bound<engine::Button> button{this, "Display_Button"};
  // Its alpha is 0.5 for a read notice and 1 for an unread one.
  Bound<engine::CanvasGroup> root{this, "Display_Button/Root_CanvasGroup"};
  Bound<engine::Text> mainTitleText{this, "Display_Button/Root_CanvasGroup/TextRoot/MainTitle_Text"};
  Bound<engine::Text> subTitleText{this, "Display_Button/Root_CanvasGroup/TextRoot/SubTitle_Text"};
  Bound<engine::Image> iconImage{this, "Display_Button/Root_CanvasGroup/Icon/Icon_Image"};
  Bound<engine::Object> normalBackground{this, "Display_Button/Background/NormalBackground_Image"};
  Bound<engine::Object> selectedBackground{this, "Display_Button/Background/SelectedBackground_Image"};
  Bound<engine::Object> selectedIndicator{this, "Display_Button/Background/SelectedIndicator_Image"};
};

/// One notice in full, with its rewards. Only that of the selected notice is visible.
class NoticeContentItem : public framework::EntityBase {
 public:
  void Init(const records::NoticeConfig& notice);
  void RefreshDisplay();

 private:
  // Decides whether the rewards and the claim button are visible, and is passed on to the delete
  // question.
  bool HasUnclaimedRewards() const;

  const records::NoticeConfig* notice_ = nullptr;
  Bound<engine::Text> titleText{this, "Root/TopDisplay/ContentTitle_Text"};
  Bound<engine::Button> deleteButton{this, "Root/TopDisplay/Delete_Button"};
  Bound<engine::Text> contentText{this, "Root/Content_ScrollView/Viewport/Content_Transform/NoticeContent_Text"};
  Bound<engine::Object> rewardRoot{this, "Root/Content_ScrollView/Viewport/Content_Transform/RewardRoot_Transform"};
  Bound<engine::Button> claimButton{this, "Root/Content_ScrollView/Viewport/Content_Transform/Claim_Button"};
};

/// The game's announcements: their titles on the left, the selected one on the right.
class NoticePanel : public framework::PanelBase {
 public:
  explicit NoticePanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}) {}
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  void OnPlayerDataReplaced();

  // One item per notice listed when the panel woke, in the same order as contentItems_. Neither
  // vector is rebuilt while the panel lives, so a notice that joins the list later gets no row
  // until the next panel.
  std::vector<framework::EntityRef<NoticeTitleItem>> titleItems_;
  std::vector<framework::EntityRef<NoticeContentItem>> contentItems_;
  Bound<engine::Object> titleRoot{
      this, "BottomWindow/ContentRoot/LeftPromotion/TitleItem_ScrollView/Viewport/TitleItemRoot_Transform"};
  Bound<engine::Object> contentRoot{this, "BottomWindow/ContentRoot/NoticeContent/NoticeContentItemRoot_Transform"};
};

/// Closes the screen whenever no notice is left.
class NoticeModule : public framework::PanelModule<NoticePanel> {
 public:
  // Asks for some experience and an unread notice. OpenPanel asks for neither, so read notices can
  // still be opened.
  bool CanOpenInPopupQueue() override;
  void OpenPanel(const framework::MessageParams& parameters) override;
  void ClosePanel(const framework::MessageParams& parameters) override;
  // Checks the list as it stands without rebuilding it, so call ReInitNoticeConfigList first when
  // a notice may have gone.
  void RefreshPanel(const framework::MessageParams& parameters) override;
};

}  // namespace gameplay
