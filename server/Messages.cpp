#include <algorithm>

#include "server/Commands.hpp"
#include "server/Economy.hpp"
#include "tables/Times.hpp"

namespace server {

using records::NoticeConfig;

SERVER_COMMAND(Mail) {
  auto& mails = *turn.Player().mutable_maildata()->mutable_mailmap()->mutable_infomap();
  if (!records::Find(mails, request.mailid())) return Refuse("This mail is gone.");
  records::MailInfo& mail = *records::EntryOf(mails, request.mailid()).mutable_value();
  auto& claimed = *turn.Stored().mutable_claimedmails();
  if (request.state() == records::Read) {
    if (mail.state() == records::New) mail.set_state(records::Read);
  } else if (request.state() == records::ClaimReward) {
    if (std::find(claimed.begin(), claimed.end(), mail.mailid()) != claimed.end() || mail.rewardlist().empty())
      return Refuse("There is nothing to claim.");
    Rewards rewards;
    for (const records::ItemInfo& item : mail.rewardlist()) {
      records::ItemAmount& reward = records::EntryOf(rewards, item.itemid());
      reward.set_value(AddUpTo(reward.value(), item.amount()));
    }
    claimed.Add(mail.mailid());
    mail.set_state(records::ClaimReward);
    Grant(turn, records::EMail, rewards);
  } else if (request.state() == records::Delete) {
    mail.set_state(records::Delete);
  } else {
    return Refuse("A mail can be read, claimed or deleted.");
  }
  *answer.mutable_mailinfo() = mail;
  if (request.state() == records::Delete) {
    claimed.erase(std::remove(claimed.begin(), claimed.end(), request.mailid()), claimed.end());
    records::Erase(mails, request.mailid());
  }
  return {};
}

/// The player's state of a notice that is meant for them now, or null. Forgets states of notices that are gone.
static records::NoticeInfo* NoticeOf(Turn& turn, int id) {
  const NoticeConfig* row = turn.Find<NoticeConfig>(id);
  const auto isMeant = [&] {
    const auto& users = row->availableuseridlist();
    return users.empty() || std::find(users.begin(), users.end(), static_cast<uint64_t>(turn.user)) != users.end();
  };
  if (!row || !row->isactive() || tables::ParseTime(row->starttime()).value_or(0) > turn.now ||
      tables::ParseTime(row->endtime()).value_or(0) < turn.now || !isMeant())
    return nullptr;
  auto& notices = *turn.Player().mutable_noticedata()->mutable_mapnoticeinfo()->mutable_infomap();
  for (int i = notices.size() - 1; i >= 0; --i)
    if (!turn.Find<NoticeConfig>(notices[i].key())) notices.DeleteSubrange(i, 1);
  records::NoticeInfo& notice = *records::EntryOf(notices, id).mutable_value();
  notice.set_noticeid(id);
  return &notice;
}

static Outcome NoSuchNotice() {
  return Refuse("This notice is gone.");
}

SERVER_COMMAND(ReadNotice) {
  records::NoticeInfo* notice = NoticeOf(turn, request.noticeid());
  if (!notice) return NoSuchNotice();
  if (notice->noticestate() != records::DeletedNotice) notice->set_noticestate(records::ReadNotce);
  return {};
}

SERVER_COMMAND(DeleteNotice) {
  records::NoticeInfo* notice = NoticeOf(turn, request.noticeid());
  if (!notice) return NoSuchNotice();
  notice->set_noticestate(records::DeletedNotice);
  return {};
}

SERVER_COMMAND(ClaimNoticeReward) {
  records::NoticeInfo* notice = NoticeOf(turn, request.noticeid());
  if (!notice) return NoSuchNotice();
  const Rewards& rewards = turn.Find<NoticeConfig>(request.noticeid())->rewarddic();
  if (rewards.empty() || notice->isrewardclaimed()) return Refuse("There is nothing to claim.");
  notice->set_isrewardclaimed(true);
  Grant(turn, records::ENotice, rewards);
  return {};
}

}  // namespace server
