/*
 * Sorts the check-in table into reward groups, derives today's state from the player's record and
 * carries a check-in through to its end. CheckIn stores a callback and hands over to the proxy,
 * which reports back through OnCheckInSuccess or OnCheckInFailed; both end in
 * ExecuteFinishCallback. Nothing about the streak is stored here, so a replaced record takes
 * effect at the next call.
 */
#include "gameplay/daily/check_in/CheckInModel.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/daily/check_in/CheckInProxy.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

// An unknown group gives an empty list rather than an error, so the screen just has no cells for
// that series.
static CheckInModel::Rows RowsOfGroup(const std::map<int, CheckInModel::Rows>& groups, int groupID) {
  const auto found = groups.find(groupID);
  return found == groups.end() ? CheckInModel::Rows() : found->second;
}

void CheckInModel::OnConfigLoaded() {
  // Cleared first, so that loading the tables again neither doubles the rows nor keeps pointers to
  // old ones.
  groupContinuousCheckInConfigListDic_.clear();
  groupTotalCheckInConfigListDic_.clear();
  for (const records::CheckInConfig& row : framework::CheckInConfigModel::Instance().List()) {
    const auto type = static_cast<records::CheckInType>(row.checkintype());
    if (type == records::CheckInType::Continuous) groupContinuousCheckInConfigListDic_[row.groupid()].push_back(&row);
    if (type == records::CheckInType::Total) groupTotalCheckInConfigListDic_[row.groupid()].push_back(&row);
  }
}

bool CheckInModel::HasTodayCheckedIn() const {
  return framework::TimeUtils::IsToday(CurrentPlayer().checkindata().latestcheckintimestamp());
}

int CheckInModel::TodaysCheckInDays() const {
  // The record counts collected days, so an uncollected today is one more. With 3 days recorded
  // the result is 4, and it stays 4 after collecting, when the record says 4 itself.
  const int day = CurrentPlayer().checkindata().continuouscheckindays() + (HasTodayCheckedIn() ? 0 : 1);
  const int cycleLength = tables::MaxContinuousCheckInDays(framework::ConfigTables());
  return day > cycleLength ? day % cycleLength : day;
}

int CheckInModel::TotalCheckInDays() const {
  return CurrentPlayer().checkindata().totalcheckindays();
}

CheckInModel::Rows CheckInModel::GetContinuousCheckInConfigList(int groupID) const {
  return RowsOfGroup(groupContinuousCheckInConfigListDic_, groupID);
}

CheckInModel::Rows CheckInModel::GetTotalCheckInConfigList(int groupID) const {
  return RowsOfGroup(groupTotalCheckInConfigListDic_, groupID);
}

void CheckInModel::CheckIn(framework::Callback finishCallback) {
  // Stored before the request is sent; a later call replaces a callback that has not run yet.
  finishCallback_ = std::move(finishCallback);
  CheckInProxy::Instance().SendCheckIn();
}

void CheckInModel::OnCheckInSuccess() {
  framework::Send(framework::PanelMessageID::CheckInPanel_Close);
  CommonRewardManager::Instance().StartShowReward([this] { ExecuteFinishCallback(); });
}

void CheckInModel::ExecuteFinishCallback() {
  // The member is emptied before the call, so a callback runs once at most and may itself start
  // another check-in.
  if (const framework::Callback callback = std::exchange(finishCallback_, {})) callback();
}

}  // namespace gameplay
