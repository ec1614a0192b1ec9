#include "gameplay/store/StoreModel.hpp"

#include <algorithm>

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

void StoreModel::OnConfigLoaded() {
  namespace TimeUtils = framework::TimeUtils;
  const int todaysGroup = TimeUtils::TimeStampToDateTimeLocalZone(TimeUtils::GetNowClientTimestamp()).weekday + 1;
  PromotingConfigList.clear();
  StoreGroupInfoList.clear();
  for (const records::StoreConfig& row : framework::StoreConfigModel::Instance().List()) {
    if (row.storegrouptype() != static_cast<int>(records::StoreGroupType::Promoting))
      AddStoreConfigToGroup(row);
    else if (row.groupid() == todaysGroup)
      PromotingConfigList.push_back(&row);
  }
}

void StoreModel::AddStoreConfigToGroup(const records::StoreConfig& row) {
  const auto group = std::ranges::find(StoreGroupInfoList, row.groupid(), &StoreGroupInfo::GroupID);
  if (group == StoreGroupInfoList.end())
    StoreGroupInfoList.push_back({row.groupid(), row.grouptitle(), {&row}});
  else
    group->StoreConfigList.push_back(&row);
}

}  // namespace gameplay
