#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Hands the server's reward pushes to CommonRewardManager.
class RewardProxy : public ServerProxy<RewardProxy> {
 public:
  void AddListener() override;

  // The game doesn't use this yet.
  void SendAskReward(records::AddPropertyReason reason);
};

}  // namespace gameplay
