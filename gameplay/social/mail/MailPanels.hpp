/*
 * Declares the mailbox and the panel for a single mail, each with the module that opens it. The
 * mailbox works on a sorted copy of the mails that each refresh rebuilds, while the detail panel
 * holds just an ID and looks the mail up whenever it draws. Widgets are bound by path, so the
 * strings have to match the object tree of the panels.
 */
#pragma once
#include "framework/screens/CellList.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"
#include "gameplay/economy/widgets/DrawerModule.hpp"
#include "gameplay/economy/widgets/InboxRow.hpp"

namespace gameplay {

/// The mailbox: one row per mail, newest first.
class MailPanel : public framework::PanelBase {
 public:
  explicit MailPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needBlurMask = true}) {}
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;
  void OnPanelReadyToOpen(const MessageParams& parameters) override;
  void OnPanelReadyToClose(const MessageParams& parameters) override;

 private:
  void FillRow(InboxRow& row, const records::MailInfo& mail);
  void OnDetailOpen(const MessageParams& parameters);
  void OnDetailClose();

  // Row i shows element i, so rebuild and sort this before refreshing the rows.
  std::vector<records::MailInfo> mailInfoList_;
  // The mail open in the detail panel, whose row is drawn as selected; 0 until one is opened.
  uint64_t openMailID_ = 0;
  framework::CellList<InboxRow> rows_;
  Bound<engine::Button> backgroundButton{this, "BackgroundClose_Button"};
  Bound<engine::Button> closeButton{this, "LeftWindow/LeftLayout/Close_Button"};
  Bound<engine::Button> clearButton{this, "LeftWindow/LeftLayout/TitleLayout/Clear_Button"};
  Bound<engine::Text> countText{this, "LeftWindow/LeftLayout/TitleLayout/TitleHorizontalLayout/Count_Text"};
  Bound<engine::Object> noMail{this, "LeftWindow/LeftLayout/NoMail_Transform"};
  Bound<engine::LoopVerticalScrollRect> list{this, "LeftWindow/LeftLayout/MailList"};
};

class MailModule : public DrawerModule<MailPanel> {};

/// One mail in full, beside the mailbox. Opens with the mail's ID as a uint64_t, and closes when the mail is gone.
class MailDetailPanel : public framework::PanelBase {
 public:
  // In the same layer as the mailbox, so whichever opened last lies in front.
  explicit MailDetailPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer}) {}
  void Awake() override;
  void OnPanelReadyToOpen(const MessageParams& parameters) override;
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  void OnDeleteClick() const;

  uint64_t mailID_ = 0;
  // Made by the last refresh and destroyed by the next.
  framework::EntityRef<CommonRewardItemGroup> rewardGroup_;
// Adjacent string literals join, so INFO "Claim_Button" becomes
// "RightWindow/InfoRoot_Transform_CanvasGroup/Claim_Button". It is undefined again below to keep
// the name out of files that include this one.
#define INFO "RightWindow/InfoRoot_Transform_CanvasGroup/"
  Bound<engine::Text> titleText{this, INFO "TopInfo/Title_Text"};
  Bound<engine::Button> closeButton{this, INFO "TopInfo/Close_Button"};
  Bound<engine::ScrollView> scrollView{this, INFO "Content_ScrollView"};
  Bound<engine::Text> contentText{this, INFO "Content_ScrollView/Viewport/Content/Content_Text"};
  Bound<engine::Object> rewardRoot{this, INFO "Content_ScrollView/Viewport/Content/RewardRoot_Transform"};
  Bound<engine::Button> deleteButton{this, INFO "Delete_Button"};
  Bound<engine::Button> claimButton{this, INFO "Claim_Button"};
#undef INFO
};

class MailDetailModule : public framework::PanelModule<MailDetailPanel> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;
};

}  // namespace gameplay
