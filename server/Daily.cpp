#include "server/Daily.hpp"

#include <algorithm>

#include "server/Commands.hpp"
#include "server/Economy.hpp"
#include "tables/Rules.hpp"

namespace server {
namespace {

using records::CheckInConfig;
using records::CheckInType;

/// The group after this one, in the order of the table; the first after the last.
int NextGroup(const Turn& turn, CheckInType type, int group) {
  std::vector<int> groups;
  for (const CheckInConfig& row : turn.Table<CheckInConfig>().List())
    if (static_cast<CheckInType>(row.checkintype()) == type &&
        std::find(groups.begin(), groups.end(), row.groupid()) == groups.end())
      groups.push_back(row.groupid());
  if (groups.empty()) return 0;
  const auto found = std::find(groups.begin(), groups.end(), group);
  return found == groups.end() || found + 1 == groups.end() ? groups.front() : *(found + 1);
}

bool HasRows(const Turn& turn, CheckInType type, int group) {
  return std::ranges::any_of(turn.Table<CheckInConfig>().List(), [&](const CheckInConfig& row) {
    return static_cast<CheckInType>(row.checkintype()) == type && row.groupid() == group;
  });
}

void GrantDay(Turn& turn, CheckInType type, int group, int day, records::AddPropertyReason reason) {
  for (const CheckInConfig& row : turn.Table<CheckInConfig>().List())
    if (static_cast<CheckInType>(row.checkintype()) == type && row.groupid() == group && row.days() == day)
      return Grant(turn, reason, row.rewarddic());
}

}  // namespace

void StartDay(Turn& turn) {
  const int64_t today = turn.now / kSecondsPerDay;
  if (turn.Stored().day() == today) return;
  turn.Stored().set_day(today);
  turn.Stored().clear_purchasestoday();
  records::AdsData& ads = *turn.Player().mutable_adsdata();
  ads.set_lastresetadcounttimestamp(turn.now);
  ads.mutable_mapadsinfo()->clear_infomap();
  ads.mutable_mapadsmissioninfo()->clear_infomap();
  turn.Player().mutable_sharedata()->set_sharecountresettime(turn.now);
  turn.Player().mutable_sharedata()->mutable_mapshareinfo()->clear_infomap();
}

void AssignCheckInGroups(Turn& turn) {
  records::CheckInData& days = *turn.Player().mutable_checkindata();
  const int64_t latest = days.latestcheckintimestamp() / kSecondsPerDay, today = turn.now / kSecondsPerDay;
  const bool isOver =
      latest != today && days.continuouscheckindays() > 0 &&
      (latest != today - 1 || days.continuouscheckindays() >= tables::MaxContinuousCheckInDays(*turn.tables));
  if (isOver) days.set_continuouscheckindays(0);
  if (isOver || !HasRows(turn, CheckInType::Continuous, days.continuouscheckingroupid()))
    days.set_continuouscheckingroupid(NextGroup(turn, CheckInType::Continuous, days.continuouscheckingroupid()));
  if (!HasRows(turn, CheckInType::Total, days.totalcheckingroupid()))
    days.set_totalcheckingroupid(NextGroup(turn, CheckInType::Total, 0));
}

SERVER_COMMAND(GetCheckInGroupID) {
  AssignCheckInGroups(turn);
  return {};
}

SERVER_COMMAND(CheckIn) {
  answer.set_userid(turn.user);
  records::CheckInData& days = *turn.Player().mutable_checkindata();
  if (days.latestcheckintimestamp() / kSecondsPerDay == turn.now / kSecondsPerDay)
    return Refuse("You have checked in today. Come back tomorrow!");
  AssignCheckInGroups(turn);
  if (days.totalcheckindays() >= tables::MaxTotalCheckInDays(*turn.tables)) {
    days.set_totalcheckindays(0);
    days.set_totalcheckingroupid(NextGroup(turn, CheckInType::Total, days.totalcheckingroupid()));
  }
  days.set_continuouscheckindays(days.continuouscheckindays() + 1);
  days.set_totalcheckindays(days.totalcheckindays() + 1);
  days.set_latestcheckintimestamp(turn.now);
  Count(turn, records::AchievementType::CheckInDays);
  GrantDay(turn, CheckInType::Continuous, days.continuouscheckingroupid(), days.continuouscheckindays(),
           records::EContinuousCheckIn);
  GrantDay(turn, CheckInType::Total, days.totalcheckingroupid(), days.totalcheckindays(), records::ETotalCheckIn);
  return {};
}

const records::AchievementConfig* TierInProgress(Turn& turn, int type) {
  const auto& all = turn.Player().achievementdata().mapachievementinfo().infomap();
  return tables::TierInProgress(*turn.tables, static_cast<records::AchievementType>(type),
                                records::ValueOf(all, type).claimedcondition());
}

Outcome ClaimTier(Turn& turn, const records::AchievementConfig& tier, records::AddPropertyReason reason, int times) {
  records::AchievementInfo& achievement =
      AchievementOf(turn, static_cast<records::AchievementType>(tier.achievementtype()));
  if (achievement.currentcondition() < tier.achievementpoint()) return Refuse("You haven't reached this yet.");
  achievement.set_claimedcondition(tier.achievementpoint());
  Grant(turn, reason, tier.rewardinfo(), times);
  return {};
}

SERVER_COMMAND(ClaimAchievementReward) {
  answer.set_userid(turn.user);
  answer.set_achievementtype(request.achievementtype());
  const records::AchievementConfig* tier = TierInProgress(turn, request.achievementtype());
  return tier ? ClaimTier(turn, *tier, records::EAchievement, 1) : Refuse("There is nothing to claim.");
}

SERVER_COMMAND(Spin) {
  answer.set_userid(turn.user);
  const records::SpinBetConfig* bet = turn.Find<records::SpinBetConfig>(request.spinbetid());
  if (!bet || bet->bet() <= 0) return Refuse("There is no such bet.");
  const auto weight = [&](const records::SpinConfig& row) {
    return row.group() == request.groupid() ? std::max(1, row.ratecount()) : 0;
  };
  const auto& rows = turn.Table<records::SpinConfig>().List();
  int all = 0;
  for (const records::SpinConfig& row : rows) all += weight(row);
  if (!all) return Refuse("There is no such wheel.");
  if (Outcome paid = Spend(turn, records::Spin, bet->bet()); paid.Failed()) return paid;

  int drawn = turn.game.random.Range(0, all);
  const records::SpinConfig* won = nullptr;
  for (const records::SpinConfig& row : rows) {
    if (!won && drawn < weight(row)) won = &row;
    drawn -= weight(row);
  }
  answer.set_spinid(won->id());
  Count(turn, records::AchievementType::SpinCount);
  Grant(turn, records::ESpin, won->rewarddic(), bet->bet());
  return {};
}

SERVER_COMMAND(Share) {
  const records::ShareConfig* row = turn.Find<records::ShareConfig>(request.shareid());
  if (!row) return Refuse("There is nothing to share.");
  auto& counts = *turn.Player().mutable_sharedata()->mutable_mapshareinfo()->mutable_infomap();
  records::ShareInfo& today = *records::EntryOf(counts, row->id()).mutable_value();
  if (today.sharecounttoday() >= row->rewardmaxcountperday())
    return Refuse("There are no more rewards for this today.");
  today.set_sharetype(row->id());
  today.set_sharecounttoday(today.sharecounttoday() + 1);
  Grant(turn, records::EShare, row->rewarddic());
  return {};
}

}  // namespace server
