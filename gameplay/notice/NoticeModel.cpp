#include "gameplay/notice/NoticeModel.hpp"

#include <algorithm>

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "records/OrderedMap.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

using records::NoticeConfig;
using records::PlayerData;

static bool IsNoticeConfigTimeValid(const NoticeConfig& notice) {
  using framework::TimeUtils::GetTimestampFromFormatedString;
  const int64_t now = framework::TimeUtils::GetNowTimestamp();
  return GetTimestampFromFormatedString(notice.starttime()) <= now &&
         now <= GetTimestampFromFormatedString(notice.endtime());
}

static bool IsNoticeDeleted(const NoticeConfig& notice, const PlayerData* player) {
  return player && records::ValueOf(player->noticedata().mapnoticeinfo().infomap(), notice.id()).noticestate() ==
                       records::DeletedNotice;
}

static bool IsUserIDAvailableInNoticeConfig(const NoticeConfig& notice, const PlayerData* player) {
  const auto& users = notice.availableuseridlist();
  return users.empty() || (player && std::ranges::count(users, player->id()));
}

void NoticeModel::ReInitNoticeConfigList(const PlayerData* player) {
  ShowingNoticeConfigList.clear();
  for (const NoticeConfig& notice : framework::NoticeConfigModel::Instance().List())
    if (notice.isactive() && IsNoticeConfigTimeValid(notice) && !IsNoticeDeleted(notice, player) &&
        IsUserIDAvailableInNoticeConfig(notice, player))
      ShowingNoticeConfigList.push_back(&notice);
  std::ranges::sort(ShowingNoticeConfigList, {}, &NoticeConfig::id);
}

}  // namespace gameplay
