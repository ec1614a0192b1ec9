/*
 * Shows the player's mails as a list, with one mail in full beside it, both drawn from the mail
 * map in the player's data. Clicks go out through MailManager, and the panels redraw when
 * RefreshMail or PlayerDataReplaced arrives instead of changing the data themselves. The panels
 * hold no pointers to each other: the mailbox learns which row to mark from the open and close
 * messages of the detail panel.
 */
#include "gameplay/social/mail/MailPanels.hpp"

#include "framework/bus/MessageIds.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/economy/widgets/MessageRewards.hpp"
#include "gameplay/social/mail/MailManager.hpp"

namespace gameplay {

namespace {

using framework::PanelMessageID;

// Null when the player has no mail with this ID. The pointer leads into the player's data, so look
// the mail up again after a change rather than keep it.
const records::MailInfo* FindMail(uint64_t mailID) {
  const auto* entry = records::Find(CurrentPlayer().maildata().mailmap().infomap(), mailID);
  return entry ? &entry->value() : nullptr;
}

// With one reward attached, a mail in state Read stays and one in state ClaimReward may go. New
// mail stays even without rewards.
bool IsClearable(const records::MailInfo& mail) {
  return mail.state() != records::New && !MailManager::HasUnclaimedRewards(mail);
}

void CloseDetail() {
  framework::Send(PanelMessageID::MailDetailPanel_Close);
}

}  // namespace

// ---- the mailbox ----

void MailPanel::Awake() {
  OnClick(backgroundButton, [this] { Module.OnCloseClick(); });
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  OnClick(clearButton, [this] {
    // Sends one delete request per clearable mail. The list itself is rebuilt when RefreshMail
    // follows an answer.
    for (const records::MailInfo& mail : mailInfoList_)
      if (IsClearable(mail)) MailManager::Instance().DeleteMail(mail.mailid());
  });
  framework::Listen<&MailPanel::RefreshPanel>(framework::GamePlayMessageID::RefreshMail, this);
  framework::Listen<&MailPanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
  framework::Listen<&MailPanel::OnDetailOpen>(PanelMessageID::MailDetailPanel_Open, this);
  framework::Listen<&MailPanel::OnDetailClose>(PanelMessageID::MailDetailPanel_Close, this);
}

void MailPanel::OnPanelReadyToOpen(const MessageParams& parameters) {
  CloseDetail();  // a second opening has moved the mailbox in front of it
  RefreshPanel(parameters);
}

void MailPanel::OnPanelReadyToClose(const MessageParams& /*parameters*/) {
  CloseDetail();
}

void MailPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const size_t previousCount = mailInfoList_.size();
  mailInfoList_.clear();
  for (const auto& entry : CurrentPlayer().maildata().mailmap().infomap()) mailInfoList_.push_back(entry.value());
  std::ranges::sort(mailInfoList_, std::greater(), &records::MailInfo::mailid);

  countText->text = mailInfoList_.empty() ? "" : std::to_string(mailInfoList_.size());
  noMail->SetActive(mailInfoList_.empty());
  clearButton->GetObject().SetActive(std::ranges::any_of(mailInfoList_, IsClearable));
  // Reading one of three mails leaves the count at 3, so the rows are only refilled. Deleting it
  // makes 2, and the list is laid out again from the first row on show, which keeps the player's
  // place.
  if (mailInfoList_.size() == previousCount) return rows_.Refresh();
  const auto fill = [this](InboxRow& row, int index) { FillRow(row, mailInfoList_[static_cast<size_t>(index)]); };
  rows_.Show(*list, mailInfoList_.size(), fill, list->FirstShown());
}

void MailPanel::FillRow(InboxRow& row, const records::MailInfo& mail) {
  // Copied, because the click handler outlives this reference: the next refresh replaces the
  // elements of mailInfoList_.
  const uint64_t mailID = mail.mailid();
  row.Show({.objectName = "MailItem_" + std::to_string(mailID),
            .title = mail.title(),
            .detail = mail.content(),
            .isMail = true,
            .isUnread = mail.state() == records::New,
            .isSelected = mailID == openMailID_},
           [mailID] { framework::Send(PanelMessageID::MailDetailPanel_Open, mailID); });
}

void MailPanel::OnDetailOpen(const MessageParams& parameters) {
  openMailID_ = parameters.GetData<uint64_t>(0);
  rows_.Refresh();
}

void MailPanel::OnDetailClose() {
  OnDetailOpen({});
}

// ---- one mail ----

void MailDetailPanel::Awake() {
  OnClick(closeButton, CloseDetail);
  OnClick(claimButton, [this] { MailManager::Instance().ClaimMailReward(mailID_); });
  OnClick(deleteButton, [this] { OnDeleteClick(); });
  framework::Listen<&MailDetailPanel::RefreshPanel>(framework::GamePlayMessageID::RefreshMail, this);
  framework::Listen<&MailDetailPanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
}

void MailDetailPanel::OnPanelReadyToOpen(const MessageParams& parameters) {
  mailID_ = parameters.GetData<uint64_t>(0);
  RefreshPanel({});
  // Ends any scrolling left over from the previous mail before the content goes back to its start.
  scrollView->Stop();
  scrollView->Content()->SetAnchoredPosition({scrollView->Content()->AnchoredPosition().x, 0});
  // Relies on MailDetailModule::OpenPanel having turned away unknown IDs. Only New mail is marked,
  // so opening a claimed one does not set it back to Read.
  if (FindMail(mailID_)->state() == records::New) MailManager::Instance().ReadMail(mailID_);
}

void MailDetailPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const records::MailInfo* mail = FindMail(mailID_);
  // This is how a deletion ends: the delete button leaves the panel open, and the refresh after
  // the answer no longer finds the mail.
  if (!mail) return CloseDetail();
  titleText->text = mail->title();
  contentText->text = mail->content();

  RewardDic rewards;
  for (const records::ItemInfo& item : mail->rewardlist()) AddReward(rewards, item.itemid(), item.amount());
  const bool isClaimable = MailManager::HasUnclaimedRewards(*mail);
  // Each refresh builds a new group, so the last one has to go first or they would pile up under
  // rewardRoot.
  rewardGroup_.Destroy();
  rewardGroup_ = ShowMessageRewards(*rewardRoot, rewards);
  rewardGroup_->SetClaimedState(true, !isClaimable, false, false, false);
  // Claimed rewards stay on show in their claimed state; only the claim button disappears.
  rewardRoot->SetActive(!rewards.empty());
  claimButton->GetObject().SetActive(isClaimable);
}

void MailDetailPanel::OnDeleteClick() const {
  const records::MailInfo* mail = FindMail(mailID_);
  if (!mail) return;
  // The callback copies the ID, so confirming deletes the mail the question was about, even if the
  // panel shows another by then.
  ConfirmDeleteMessage(MailManager::HasUnclaimedRewards(*mail),
                       [id = mailID_] { MailManager::Instance().DeleteMail(id); });
}

void MailDetailModule::OpenPanel(const framework::MessageParams& parameters) {
  if (FindMail(parameters.GetData<uint64_t>(0))) PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
