/*
 * Narrows the notice table down to what the current player may see, and reads from the player's
 * data which notices are read, deleted or claimed. The list and the selection are pointers into
 * the table, while the state is looked up by notice ID at each question. New player data therefore
 * shows at once in the answers, but in the list only after ReInitNoticeConfigList.
 */
#include "gameplay/social/notice/NoticeModel.hpp"

#include <algorithm>

#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/social/notice/NoticeProxy.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "records/OrderedMap.hpp"

namespace gameplay {

// Read and deleted share one state field; the claimed reward is a flag of its own.
static records::NoticeInfo StateOf(const records::NoticeConfig& notice) {
  return records::ValueOf(CurrentPlayer().noticedata().mapnoticeinfo().infomap(), notice.id());
}

static bool IsForThisBuild(const records::NoticeConfig& notice) {
  const int buildCode = notice.availableandroidbuildcode();
  // Code 0 fits every build. Any other must match exactly: 120 is shown by build 120 but not by
  // 121.
  if (buildCode == 0 || buildCode == platform::PlatformBridgeManager::Instance().GetBuildCode()) return true;
  framework::LogUtils::Info("跳过安卓构建版本不符的公告，公告配置ID: ", notice.id(), ", 所需构建版本：", buildCode);
  return false;
}

bool NoticeModel::IsNoticeConfigTimeValid(const NoticeConfig& notice) {
  using framework::TimeUtils::GetTimestampFromFormatedString;
  const int64_t now = framework::TimeUtils::GetNowTimestamp();
  // Both ends count as valid.
  return GetTimestampFromFormatedString(notice.starttime()) <= now &&
         now <= GetTimestampFromFormatedString(notice.endtime());
}

bool NoticeModel::IsUserIDAvailableInNoticeConfig(const NoticeConfig& notice) {
  const records::PlayerData* player = PlayerDataModel::Instance().Data();
  const auto& users = notice.availableuseridlist();
  // An empty list means everyone. With 5 and 9 listed, player 9 sees the notice and player 7 does
  // not.
  if (users.empty() || (player && std::ranges::count(users, player->id()))) return true;
  framework::LogUtils::Info("跳过用户ID不符的公告，当前用户ID: ", CurrentPlayer().id(), ", notice ID: ", notice.id());
  return false;
}

bool NoticeModel::IsNoticeRead(const NoticeConfig& notice) {
  // Deleting overwrites the read state, so without the second test a deleted notice would count as
  // unread.
  return StateOf(notice).noticestate() == records::ReadNotce || IsNoticeDeleted(notice);
}

bool NoticeModel::IsNoticeDeleted(const NoticeConfig& notice) {
  return StateOf(notice).noticestate() == records::DeletedNotice;
}

bool NoticeModel::IsNoticeRewardClaimed(const NoticeConfig& notice) {
  return StateOf(notice).isrewardclaimed();
}

void NoticeModel::ReInitNoticeConfigList() {
  // CurrentSelectingConfig is left alone and may now point to a notice outside the list; callers
  // have to select again.
  ShowingNoticeConfigList.clear();
  for (const NoticeConfig& notice : framework::NoticeConfigModel::Instance().List())
    if (IsForThisBuild(notice) && notice.isactive() && IsNoticeConfigTimeValid(notice) && !IsNoticeDeleted(notice) &&
        IsUserIDAvailableInNoticeConfig(notice))
      ShowingNoticeConfigList.push_back(&notice);
  std::ranges::sort(ShowingNoticeConfigList, {}, &NoticeConfig::id);
}

// Relies on the ascending order of the list: with 3 read and 5 and 8 unread, it returns 5.
const records::NoticeConfig* NoticeModel::GetLatestUnreadNoticeConfig() const {
  for (const NoticeConfig* notice : ShowingNoticeConfigList)
    if (!IsNoticeRead(*notice)) return notice;
  return nullptr;
}

void NoticeModel::SelectNotice(const NoticeConfig& notice) {
  // Set before the message goes out, because the items compare themselves with it when they
  // refresh. The address is kept, so `notice` must be the table's own entry. An already read
  // notice sends no further request.
  CurrentSelectingConfig = &notice;
  framework::Send(framework::PanelMessageID::NoticePanel_Refresh);
  if (!IsNoticeRead(notice)) NoticeProxy::Instance().SendReadNotice(notice.id());
}

}  // namespace gameplay
