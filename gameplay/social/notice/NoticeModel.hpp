#pragma once
#include <vector>

#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Which of the designers' notices the player sees, and which are read, deleted or claimed.
class NoticeModel : public framework::ModelSingleton<NoticeModel> {
 public:
  using NoticeConfig = records::NoticeConfig;
  void OnConfigLoaded() override { ReInitNoticeConfigList(); }
  /// Before the login nothing counts as deleted, and notices for certain players are left out.
  void ReInitNoticeConfigList();
  bool HasNotice() const { return !ShowingNoticeConfigList.empty(); }
  const NoticeConfig* GetLatestUnreadNoticeConfig() const;  ///< the unread one with the lowest ID, or null
  void SelectNotice(const NoticeConfig& notice);            ///< also asks the server to mark it as read

  static bool IsNoticeConfigTimeValid(const NoticeConfig& notice);
  static bool IsUserIDAvailableInNoticeConfig(const NoticeConfig& notice);
  static bool IsNoticeRead(const NoticeConfig& notice);  ///< deleted ones too
  static bool IsNoticeDeleted(const NoticeConfig& notice);
  static bool IsNoticeRewardClaimed(const NoticeConfig& notice);

  std::vector<const NoticeConfig*> ShowingNoticeConfigList;  ///< lowest ID first
  const NoticeConfig* CurrentSelectingConfig = nullptr;
};

}  // namespace gameplay
