#pragma once
#include <vector>

#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace records {
class PlayerData;
}

namespace gameplay {

/// Which of the designers' notices the player sees.
class NoticeModel : public framework::ModelSingleton<NoticeModel> {
 public:
  void OnConfigLoaded() override { ReInitNoticeConfigList(nullptr); }
  /// Before the login there is no player: nothing counts as deleted, and notices for certain players are left out.
  void ReInitNoticeConfigList(const records::PlayerData* player);
  bool HasNotice() const { return !ShowingNoticeConfigList.empty(); }

  std::vector<const records::NoticeConfig*> ShowingNoticeConfigList;  ///< lowest ID first
};

}  // namespace gameplay
