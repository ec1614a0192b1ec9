#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Reports progress towards achievements, claims their rewards, and applies the server's push of the record.
class AchievementProxy : public ServerProxy<AchievementProxy> {
 public:
  void AddListener() override;
  void SendFeedRequest(int type, int64_t amount, framework::BoolCallback responseCallback = {},
                       OnLinkLoss onLinkLoss = OnLinkLoss::Fail);
  void SendClaimRequest(int type, framework::Callback responseCallback);

 private:
  void OnDistanceDriven(const framework::MessageParams& parameters);
};

}  // namespace gameplay
