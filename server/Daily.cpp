/*
 * Keeps the player's daily check-ins, share limits, wheel spins and achievement claims. Days are
 * whole UTC days, so `now / kSecondsPerDay` changes at midnight. StartDay has to run before a
 * command that counts per day, because Share only compares with what the counters still hold. Both
 * check-in commands settle their groups through AssignCheckInGroups; CheckIn then counts the day
 * and pays for it. Rewards go out through Grant, after the request has been checked.
 */
#include "server/Daily.hpp"

#include <algorithm>

#include "server/Commands.hpp"
#include "server/Economy.hpp"
#include "tables/Rules.hpp"

namespace server {
namespace {

using records::CheckInConfig;
using records::CheckInType;

/// The next group in table order, wrapping around.
int NextGroup(const CommandContext& context, CheckInType type, int group) {
  // Holds each group once, in order of first appearance. Rows of groups 1, 1, 5 give {1, 5}, so 1
  // leads to 5, and 5 back to 1.
  std::vector<int> groups;
  for (const CheckInConfig& row : context.Table<CheckInConfig>().List())
    if (static_cast<CheckInType>(row.checkintype()) == type &&
        std::find(groups.begin(), groups.end(), row.groupid()) == groups.end())
      groups.push_back(row.groupid());
  if (groups.empty()) return 0;
  const auto found = std::find(groups.begin(), groups.end(), group);
  // The last group and one that the table doesn't list both lead to the first, so callers may pass
  // an outdated ID.
  return found == groups.end() || found + 1 == groups.end() ? groups.front() : *(found + 1);
}

bool HasRows(const CommandContext& context, CheckInType type, int group) {
  return std::ranges::any_of(context.Table<CheckInConfig>().List(), [&](const CheckInConfig& row) {
    return static_cast<CheckInType>(row.checkintype()) == type && row.groupid() == group;
  });
}

void GrantDay(CommandContext& context, CheckInType type, int group, int day, records::AddPropertyReason reason) {
  for (const CheckInConfig& row : context.Table<CheckInConfig>().List())
    if (static_cast<CheckInType>(row.checkintype()) == type && row.groupid() == group && row.days() == day)
      return Grant(context, reason, row.rewarddic());
}

}  // namespace

void StartDay(CommandContext& context) {
  const int64_t today = context.now / kSecondsPerDay;
  // An earlier day counts as another day too. Storing the day at once keeps the counts of later
  // commands on the same day.
  if (context.Stored().day() == today) return;
  context.Stored().set_day(today);
  records::AdsData& ads = *context.Player().mutable_adsdata();
  ads.set_lastresetadcounttimestamp(context.now);
  ads.mutable_mapadsinfo()->clear_infomap();
  ads.mutable_mapadsmissioninfo()->clear_infomap();
  context.Player().mutable_sharedata()->set_sharecountresettime(context.now);
  context.Player().mutable_sharedata()->mutable_mapshareinfo()->clear_infomap();
}

void AssignCheckInGroups(CommandContext& context) {
  records::CheckInData& days = *context.Player().mutable_checkindata();
  // Today may be another date, which ends no streak. But a check-in that an older server has taken since then stands.
  const records::CheckInData& ended = context.Stored().endedstreak();
  // Equal check-in times mean that no check-in followed the end of the streak, so the end is
  // undone and judged again by the present date. After a check-in on day 10, a look on day 375
  // ends the streak and saves it. A look on day 11 restores it, finds one day passed and lets it
  // go on.
  if (context.Stored().has_endedstreak() && ended.latestcheckintimestamp() == days.latestcheckintimestamp())
    days = ended;
  const int64_t daysSinceLast = context.now / kSecondsPerDay - days.latestcheckintimestamp() / kSecondsPerDay;
  // A complete streak stays on show for the rest of its day and ends once the date changes, even
  // if no day is missed.
  const bool isComplete = days.continuouscheckindays() >= tables::MaxContinuousCheckInDays(*context.tables);
  // A check-in in the future comes from a wrong date, and no day was missed.
  const bool isStreakOver =
      days.continuouscheckindays() > 0 && (daysSinceLast > 1 || (daysSinceLast != 0 && isComplete));
  // The copy has to be taken before the count and the group change, since a later call restores
  // both from it.
  if (isStreakOver) {
    *context.Stored().mutable_endedstreak() = days;
    days.set_continuouscheckindays(0);
  }
  if (isStreakOver || !HasRows(context, CheckInType::Continuous, days.continuouscheckingroupid()))
    days.set_continuouscheckingroupid(NextGroup(context, CheckInType::Continuous, days.continuouscheckingroupid()));
  // Missed days don't affect the total series. Its group changes here only if the table has no
  // rows for it; CheckIn moves it on when all its days are done.
  if (!HasRows(context, CheckInType::Total, days.totalcheckingroupid()))
    days.set_totalcheckingroupid(NextGroup(context, CheckInType::Total, 0));
}

SERVER_COMMAND(GetCheckInGroupID) {
  AssignCheckInGroups(context);
  return {};
}

SERVER_COMMAND(CheckIn) {
  response.set_userid(context.user);
  records::CheckInData& days = *context.Player().mutable_checkindata();
  if (days.latestcheckintimestamp() / kSecondsPerDay == context.now / kSecondsPerDay)
    return Reject("You have checked in today. Come back tomorrow!");
  // Has to precede the counting, because it may set the streak to 0 and select the group whose
  // first day is paid below.
  AssignCheckInGroups(context);
  context.Stored().clear_endedstreak();
  // With a maximum of 4, the fifth check-in turns 4 into 0, selects the next group and is then
  // counted as its day 1.
  if (days.totalcheckindays() >= tables::MaxTotalCheckInDays(*context.tables)) {
    days.set_totalcheckindays(0);
    days.set_totalcheckingroupid(NextGroup(context, CheckInType::Total, days.totalcheckingroupid()));
  }
  days.set_continuouscheckindays(days.continuouscheckindays() + 1);
  days.set_totalcheckindays(days.totalcheckindays() + 1);
  days.set_latestcheckintimestamp(context.now);
  AddAchievementProgress(context, records::AchievementType::CheckInDays);
  GrantDay(context, CheckInType::Continuous, days.continuouscheckingroupid(), days.continuouscheckindays(),
           records::EContinuousCheckIn);
  GrantDay(context, CheckInType::Total, days.totalcheckingroupid(), days.totalcheckindays(), records::ETotalCheckIn);
  return {};
}

const records::AchievementConfig* TierInProgress(CommandContext& context, int type) {
  const auto& achievements = context.Player().achievementdata().mapachievementinfo().infomap();
  return tables::TierInProgress(*context.tables, static_cast<records::AchievementType>(type),
                                records::ValueOf(achievements, type).claimedcondition());
}

// Checks the points, but not whether the tier has been claimed before, so callers pass the tier
// that TierInProgress returned. The raised claimed condition is what moves the next lookup on.
Outcome ClaimTier(CommandContext& context, const records::AchievementConfig& tier, records::AddPropertyReason reason,
                  int times) {
  records::AchievementInfo& achievement =
      AchievementOf(context, static_cast<records::AchievementType>(tier.achievementtype()));
  if (achievement.currentcondition() < tier.achievementpoint()) return Reject("You haven't reached this yet.");
  achievement.set_claimedcondition(tier.achievementpoint());
  Grant(context, reason, tier.rewardinfo(), times);
  return {};
}

SERVER_COMMAND(ClaimAchievementReward) {
  response.set_userid(context.user);
  response.set_achievementtype(request.achievementtype());
  const records::AchievementConfig* tier = TierInProgress(context, request.achievementtype());
  return tier ? ClaimTier(context, *tier, records::EAchievement, 1) : Reject("There is nothing to claim.");
}

SERVER_COMMAND(Spin) {
  response.set_userid(context.user);
  const records::SpinBetConfig* bet = context.Find<records::SpinBetConfig>(request.spinbetid());
  if (!bet || bet->bet() <= 0) return Reject("There is no such bet.");
  // A row of the requested wheel weighs at least 1, so it can be won even with a rate of 0. Rows
  // of other wheels weigh 0 and can't be.
  const auto weight = [&](const records::SpinConfig& row) {
    return row.group() == request.groupid() ? std::max(1, row.ratecount()) : 0;
  };
  const auto& rows = context.Table<records::SpinConfig>().List();
  int totalWeight = 0;
  for (const records::SpinConfig& row : rows) totalWeight += weight(row);
  if (!totalWeight) return Reject("There is no such wheel.");
  if (Outcome paid = Spend(context, records::Spin, bet->bet()); paid.Failed()) return paid;

  // The roll has to stay below the total weight, or no row is found. With weights 3, 0 and 2, a
  // roll of 3 passes the first row and becomes 0, passes the second because 0 < 0 is false, and
  // wins the third.
  int roll = context.game.random.Range(0, totalWeight);
  const records::SpinConfig* won = nullptr;
  for (const records::SpinConfig& row : rows) {
    if (!won && roll < weight(row)) won = &row;
    roll -= weight(row);
  }
  response.set_spinid(won->id());
  AddAchievementProgress(context, records::AchievementType::SpinCount);
  Grant(context, records::ESpin, won->rewarddic(), bet->bet());
  return {};
}

SERVER_COMMAND(Share) {
  const records::ShareConfig* row = context.Find<records::ShareConfig>(request.shareid());
  if (!row) return Reject("There is nothing to share.");
  auto& counts = *context.Player().mutable_sharedata()->mutable_mapshareinfo()->mutable_infomap();
  records::ShareInfo& today = *records::EntryOf(counts, row->id()).mutable_value();
  // A row with a daily maximum of 0 is rejected on the first try.
  if (today.sharecounttoday() >= row->rewardmaxcountperday())
    return Reject("There are no more rewards for this today.");
  today.set_sharetype(row->id());
  today.set_sharecounttoday(today.sharecounttoday() + 1);
  Grant(context, records::EShare, row->rewarddic());
  return {};
}

}  // namespace server
