/*
 * Groups the rows of the video mission table and derives the state of each group from one number,
 * the videos watched in it today. Stage targets are running totals over the group, so the current
 * stage, its progress and its completion all follow from comparing that count with the targets.
 * The selected group is kept here too, and changing it through SetGroupID sends the panel a
 * refresh message.
 */
#include "gameplay/daily/ads_missions/AdsMissionModel.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/ColorUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "records/OrderedMap.hpp"

namespace gameplay {

void AdsMissionModel::OnConfigLoaded() {
  GroupIDConfigDic.clear();
  GroupIDList.clear();
  GroupIDThemeHexColorDic.clear();
  GroupIDTitleDic.clear();
  for (const Stage& stage : framework::AdsMissionConfigModel::Instance().List()) AddOneConfig(stage);
  // Starts at the first group without checking its times; a tab whose time is over moves the
  // selection on.
  CurrentGroupID = GroupIDList.empty() ? 0 : GroupIDList.front();
}

void AdsMissionModel::AddOneConfig(const Stage& stage) {
  if (!GroupIDConfigDic.contains(stage.groupid())) GroupIDList.push_back(stage.groupid());
  GroupIDConfigDic[stage.groupid()].push_back(&stage);
  // try_emplace keeps the first value, so a group's colour and title come from its first row and
  // later rows can't change them.
  GroupIDThemeHexColorDic.try_emplace(stage.groupid(), stage.themecolor());
  GroupIDTitleDic.try_emplace(stage.groupid(), stage.grouptitle());
}

const AdsMissionModel::Stages& AdsMissionModel::GetGroupConfig(int groupID) const {
  // Static, because the function returns a reference that must stay valid after the call.
  static const Stages kNone;
  const auto found = GroupIDConfigDic.find(groupID);
  if (found != GroupIDConfigDic.end()) return found->second;
  engine::LogError("the ads mission table has no group " + std::to_string(groupID));
  return kNone;
}

std::string AdsMissionModel::GetGroupTitle(int groupID) const {
  const auto found = GroupIDTitleDic.find(groupID);
  return found == GroupIDTitleDic.end() ? "" : found->second;
}

engine::Color AdsMissionModel::GetThemeColor(int groupID) const {
  const auto found = GroupIDThemeHexColorDic.find(groupID);
  return framework::ColorUtils::HexToColor(found == GroupIDThemeHexColorDic.end() ? "FFFFFF" : found->second);
}

int AdsMissionModel::GetTodayGroupAdsWatchedCount(int groupID) const {
  return records::ValueOf(CurrentPlayer().adsdata().mapadsmissioninfo().infomap(), groupID).todaywatchedcount();
}

bool AdsMissionModel::IsStageCompleted(const Stage& stage) const {
  // The target counts from the start of the group. With targets 2, 5 and 9, the second stage is
  // done at 5 videos, not at 5 more after the first.
  return GetTodayGroupAdsWatchedCount(stage.groupid()) >= stage.consumeitemcount();
}

int AdsMissionModel::GetCurrentClaimingStageIndex(int groupID) const {
  const Stages& stages = GetGroupConfig(groupID);
  const int count = static_cast<int>(stages.size());
  for (int i = 0; i < count; ++i)
    if (!IsStageCompleted(*stages[i])) return i;
  // The last stage stays current once all are done. A group without stages gives -1, which the
  // config lookup below turns into null.
  return count - 1;
}

const AdsMissionModel::Stage* AdsMissionModel::GetCurrentClaimingStageConfig(int groupID) const {
  const int index = GetCurrentClaimingStageIndex(groupID);
  return index < 0 ? nullptr : GetGroupConfig(groupID)[index];
}

int AdsMissionModel::PreviousTarget(const Stage& stage) const {
  int target = 0;
  for (const Stage* earlier : GetGroupConfig(stage.groupid())) {
    // Stops at the stage itself, so the target of the stage before it remains, or 0 for the first.
    if (earlier->id() == stage.id()) break;
    target = static_cast<int>(earlier->consumeitemcount());
  }
  return target;
}

int AdsMissionModel::GetProgressNumerator(const Stage& stage) const {
  // With targets 2, 5 and 9 and 3 videos watched, the second stage is current: 3 - 2 gives 1, and
  // the denominator is 5 - 2, so the bar reads 1/3.
  return GetTodayGroupAdsWatchedCount(stage.groupid()) - PreviousTarget(stage);
}

int AdsMissionModel::GetProgressDenominator(const Stage& stage) const {
  return static_cast<int>(stage.consumeitemcount()) - PreviousTarget(stage);
}

bool AdsMissionModel::IsGroupActive(int groupID) const {
  using namespace framework::TimeUtils;
  const Stage* stage = GetCurrentClaimingStageConfig(groupID);
  const int64_t now = GetNowTimestamp();
  // Uses the times of the current stage, with the start included and the end excluded.
  return stage && GetTimestampFromFormatedString(stage->starttime()) <= now &&
         now < GetTimestampFromFormatedString(stage->endtime());
}

void AdsMissionModel::SetGroupID(int groupID) {
  // Set before sending, because the refresh reads the new group.
  CurrentGroupID = groupID;
  framework::Send(framework::PanelMessageID::AdsMissionPanel_Refresh);
}

void AdsMissionModel::SelectNextActiveGroup() {
  for (const int groupID : GroupIDList)
    if (IsGroupActive(groupID)) return SetGroupID(groupID);
}

}  // namespace gameplay
