/*
 * Splits the store table into today's promotions and the ordinary offer groups. Both lists hold
 * pointers to the table's rows, so OnConfigLoaded rebuilds them whenever the tables load.
 * PickPromotions can also run alone, to follow a change of day.
 */
#include "gameplay/daily/store/StoreModel.hpp"

#include <algorithm>

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

static bool IsPromoted(const records::StoreConfig& row) {
  return row.storegrouptype() == static_cast<int>(records::StoreGroupType::Promoting);
}

void StoreModel::OnConfigLoaded() {
  PickPromotions();
  StoreGroupInfoList.clear();
  for (const records::StoreConfig& row : framework::StoreConfigModel::Instance().List())
    if (!IsPromoted(row)) AddStoreConfigToGroup(row);
}

void StoreModel::PickPromotions() {
  namespace TimeUtils = framework::TimeUtils;
  // Promotion groups are numbered from 1, so weekday 0 selects group 1 and weekday 6 selects group
  // 7.
  const int todaysGroup = TimeUtils::TimeStampToDateTimeLocalZone(TimeUtils::GetNowClientTimestamp()).weekday + 1;
  PromotingConfigList.clear();
  for (const records::StoreConfig& row : framework::StoreConfigModel::Instance().List())
    if (IsPromoted(row) && row.groupid() == todaysGroup) PromotingConfigList.push_back(&row);
}

void StoreModel::AddStoreConfigToGroup(const records::StoreConfig& row) {
  // A linear search in a vector keeps the groups in table order, even when a group's rows aren't
  // adjacent. The title comes from the group's first row; titles on later rows are ignored.
  const auto group = std::ranges::find(StoreGroupInfoList, row.groupid(), &StoreGroupInfo::GroupID);
  if (group == StoreGroupInfoList.end())
    StoreGroupInfoList.push_back({row.groupid(), row.grouptitle(), {&row}});
  else
    group->StoreConfigList.push_back(&row);
}

}  // namespace gameplay
