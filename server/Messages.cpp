/*
 * Lets a player read, claim and delete mails and handle notices. Mail works on the mailbox map
 * together with a list of claimed mail IDs kept in Stored(), and it is that list which decides
 * whether a reward is still due. The notice commands all go through NoticeOf, which checks the
 * notice's table row before it touches the player's state, so a null from it ends the command.
 */
#include <algorithm>

#include "server/Commands.hpp"
#include "server/Economy.hpp"
#include "tables/Times.hpp"

// The player's mailbox and notices.
namespace server {

using records::NoticeConfig;

SERVER_COMMAND(Mail) {
  auto& mails = *context.Player().mutable_maildata()->mutable_mailmap()->mutable_infomap();
  // EntryOf adds a missing entry, as the rewards below rely on, so an unknown ID must be turned
  // away before it is called.
  if (!records::Find(mails, request.mailid())) return Reject("This mail is gone.");
  records::MailInfo& mail = *records::EntryOf(mails, request.mailid()).mutable_value();
  auto& claimed = *context.Stored().mutable_claimedmails();
  if (request.state() == records::Read) {
    // A claimed mail that is opened again keeps its state.
    if (mail.state() == records::New) mail.set_state(records::Read);
  } else if (request.state() == records::ClaimReward) {
    if (std::find(claimed.begin(), claimed.end(), mail.mailid()) != claimed.end() || mail.rewardlist().empty())
      return Reject("There is nothing to claim.");
    Rewards rewards;
    // Several lines may name the same item: 500 and 200 of item 101 add up to one reward of 700.
    for (const records::ItemInfo& item : mail.rewardlist()) {
      records::ItemAmount& reward = records::EntryOf(rewards, item.itemid());
      reward.set_value(SaturatingAdd(reward.value(), item.amount()));
    }
    claimed.Add(mail.mailid());
    mail.set_state(records::ClaimReward);
    Grant(context, records::EMail, rewards);
  } else if (request.state() == records::Delete) {
    mail.set_state(records::Delete);
  } else {
    return Reject("A mail can be read, claimed or deleted.");
  }
  *response.mutable_mailinfo() = mail;
  // Erasing comes after the copy into the response, because `mail` refers into the map. The
  // claimed ID goes too, so the list doesn't outgrow the mailbox.
  if (request.state() == records::Delete) {
    claimed.erase(std::remove(claimed.begin(), claimed.end(), request.mailid()), claimed.end());
    records::Erase(mails, request.mailid());
  }
  return {};
}

/// The player's state for a notice that is active and addressed to them, or null. Also prunes the states of notices
/// that no longer exist.
static records::NoticeInfo* NoticeOf(CommandContext& context, int id) {
  const NoticeConfig* row = context.Find<NoticeConfig>(id);
  const auto isAddressed = [&] {
    const auto& users = row->availableuseridlist();
    return users.empty() || std::find(users.begin(), users.end(), static_cast<uint64_t>(context.user)) != users.end();
  };
  // The null check must stay first, as isAddressed reads the row. A start that can't be parsed
  // counts as 0 and so as past, but such an end counts as over and hides the notice.
  if (!row || !row->isactive() || tables::ParseTime(row->starttime()).value_or(0) > context.now ||
      tables::ParseTime(row->endtime()).value_or(0) < context.now || !isAddressed())
    return nullptr;
  auto& notices = *context.Player().mutable_noticedata()->mutable_mapnoticeinfo()->mutable_infomap();
  // Runs backwards so that a deletion doesn't shift entries still to be visited.
  for (int i = notices.size() - 1; i >= 0; --i)
    if (!context.Find<NoticeConfig>(notices[i].key())) notices.DeleteSubrange(i, 1);
  records::NoticeInfo& notice = *records::EntryOf(notices, id).mutable_value();
  notice.set_noticeid(id);
  return &notice;
}

static Outcome NoSuchNotice() {
  return Reject("This notice is gone.");
}

SERVER_COMMAND(ReadNotice) {
  records::NoticeInfo* notice = NoticeOf(context, request.noticeid());
  if (!notice) return NoSuchNotice();
  // Reading doesn't bring a deleted notice back.
  if (notice->noticestate() != records::DeletedNotice) notice->set_noticestate(records::ReadNotce);
  return {};
}

SERVER_COMMAND(DeleteNotice) {
  records::NoticeInfo* notice = NoticeOf(context, request.noticeid());
  if (!notice) return NoSuchNotice();
  notice->set_noticestate(records::DeletedNotice);
  return {};
}

SERVER_COMMAND(ClaimNoticeReward) {
  records::NoticeInfo* notice = NoticeOf(context, request.noticeid());
  if (!notice) return NoSuchNotice();
  // NoticeOf has found this row already, so the result needs no null check. The claim has its own
  // flag, apart from the read or deleted state, so a deleted notice can still be claimed once.
  const Rewards& rewards = context.Find<NoticeConfig>(request.noticeid())->rewarddic();
  if (rewards.empty() || notice->isrewardclaimed()) return Reject("There is nothing to claim.");
  notice->set_isrewardclaimed(true);
  Grant(context, records::ENotice, rewards);
  return {};
}

}  // namespace server
