/*
 * Registers the reward proxy and, under its own name, the manager of common rewards.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/rewards/CommonRewardManager.hpp"
#include "gameplay/rewards/RewardProxy.hpp"

namespace gameplay {

void RegisterRewards(FeatureList& features) {
  features.Provide<RewardProxy>();
  features.ProvideManager<CommonRewardManager>("CommonRewardManager");
}

}  // namespace gameplay
