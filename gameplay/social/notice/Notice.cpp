/*
 * Draws the notice screen from NoticeModel, with a title row and a content view for each listed
 * notice. The items are built once in Awake; later refreshes only change how they look and which
 * are visible. A click on a title goes to SelectNotice, whose refresh message makes each item
 * compare its notice with the selected one. The module rebuilds the list before opening and does
 * not open on an empty one, which Awake depends on.
 */
#include "gameplay/social/notice/Notice.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/economy/widgets/MessageRewards.hpp"
#include "gameplay/social/notice/NoticeProxy.hpp"

namespace gameplay {

void NoticeTitleItem::Init(const records::NoticeConfig& notice) {
  constexpr int kTitleLength = 20;
  constexpr int kSubTitleLength = 24;
  notice_ = &notice;
  gameObject->name = "NoticeTitleItem_" + std::to_string(notice.id());
  // Long texts are shortened only in the row; NoticeContentItem shows the title in full.
  mainTitleText->text = framework::StringUtils::GetTrimedText(notice.title(), kTitleLength, "...");
  subTitleText->text = framework::StringUtils::GetTrimedText(notice.subtitle(), kSubTitleLength, "...");
  OnClick(button, [this] { NoticeModel::Instance().SelectNotice(*notice_); });
}

void NoticeTitleItem::RefreshDisplay() {
  constexpr float kReadAlpha = 0.5f;
  const bool isSelected = NoticeModel::Instance().CurrentSelectingConfig == notice_;
  root->alpha = NoticeModel::IsNoticeRead(*notice_) ? kReadAlpha : 1;
  iconImage->color = {1, 1, 1, root->alpha};
  normalBackground->SetActive(!isSelected);
  selectedBackground->SetActive(isSelected);
  selectedIndicator->SetActive(isSelected);
  // Rows are made only in Awake, so the row of a deleted notice is hidden, not removed.
  gameObject->SetActive(!NoticeModel::IsNoticeDeleted(*notice_));
}

void NoticeContentItem::Init(const records::NoticeConfig& notice) {
  notice_ = &notice;
  gameObject->name = "NoticeContentItem_" + std::to_string(notice.id());
  titleText->text = notice.title();
  contentText->text = notice.content();
  ShowMessageRewards(*rewardRoot, notice.rewarddic());
  OnClick(claimButton, [id = notice.id()] { NoticeProxy::Instance().SendClaimNoticeReward(id); });
  OnClick(deleteButton, [this] {
    // The rewards are checked at the click and not in Init, so a claim made in the meantime
    // counts. The inner callback holds only the ID and does not depend on this item.
    ConfirmDeleteMessage(HasUnclaimedRewards(), [id = notice_->id()] { NoticeProxy::Instance().SendDeleteNotice(id); });
  });
}

bool NoticeContentItem::HasUnclaimedRewards() const {
  return !notice_->rewarddic().empty() && !NoticeModel::IsNoticeRewardClaimed(*notice_);
}

// Unlike in a mail, claimed rewards disappear together with the button.
void NoticeContentItem::RefreshDisplay() {
  rewardRoot->SetActive(HasUnclaimedRewards());
  claimButton->GetObject().SetActive(HasUnclaimedRewards());
  gameObject->SetActive(NoticeModel::Instance().CurrentSelectingConfig == notice_);
}

void NoticePanel::Awake() {
  CommonBackButton::Create(*gameObject, "NOTICE", [this] { Module.OnCloseClick(); });
  NoticeModel& model = NoticeModel::Instance();
  for (const records::NoticeConfig* notice : model.ShowingNoticeConfigList) {
    titleItems_.emplace_back(framework::MakeEntity<NoticeTitleItem>(*titleRoot))->Init(*notice);
    contentItems_.emplace_back(framework::MakeEntity<NoticeContentItem>(*contentRoot))->Init(*notice);
  }
  // Needs a non-empty list. Selecting comes after the items are built, and also marks this first
  // notice as read.
  model.SelectNotice(*model.ShowingNoticeConfigList.front());
  framework::Listen<&NoticePanel::OnPlayerDataReplaced>(PlayerMessageID::PlayerDataReplaced, this);
  RefreshPanel({});
}

/// A claim or deletion whose answer was lost with the link may have gone through.
void NoticePanel::OnPlayerDataReplaced() {
  NoticeModel& model = NoticeModel::Instance();
  // With notices 2 and 4 listed and 4 selected but deleted, the rebuilt list holds only 2, which
  // is selected instead. If none is left, the selection stays and the module's refresh closes the
  // screen; the panel's own RefreshPanel has no such check, hence the call through Module.
  model.ReInitNoticeConfigList();
  if (model.HasNotice() && NoticeModel::IsNoticeDeleted(*model.CurrentSelectingConfig))
    model.SelectNotice(*model.ShowingNoticeConfigList.front());
  Module.RefreshPanel({});
}

void NoticePanel::RefreshPanel(const MessageParams& /*parameters*/) {
  for (const auto& item : titleItems_) item->RefreshDisplay();
  for (const auto& item : contentItems_) item->RefreshDisplay();
}

/// A new player wants to drive first. The main menu shows that there are notices.
bool NoticeModule::CanOpenInPopupQueue() {
  const bool hasRaced = CurrentPlayer().basicdata().experience() > 0;
  // Uses the list as last built. OpenPanel builds it again, so a notice that has expired since can
  // still keep the screen from opening.
  return hasRaced && NoticeModel::Instance().GetLatestUnreadNoticeConfig() != nullptr;
}

void NoticeModule::OpenPanel(const framework::MessageParams& parameters) {
  NoticeModel::Instance().ReInitNoticeConfigList();
  // Takes the way of a close click, because a panel created now would have no first notice to
  // select.
  if (!NoticeModel::Instance().HasNotice()) return OnCloseClick();
  PanelModule::OpenPanel(parameters);
}

void NoticeModule::RefreshPanel(const framework::MessageParams& parameters) {
  if (!NoticeModel::Instance().HasNotice()) return OnCloseClick();
  PanelModule::RefreshPanel(parameters);
}

void NoticeModule::ClosePanel(const framework::MessageParams& parameters) {
  // Closing without a panel must not send the menu a refresh.
  if (!HasPanel()) return;
  PanelModule::ClosePanel(parameters);
  framework::Send(framework::PanelMessageID::MainMenuPanel_Refresh);  // updates the menu's unread mark
}

}  // namespace gameplay
