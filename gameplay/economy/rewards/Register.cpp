#include "engine/host/Host.hpp"
#include "engine/host/UiQuery.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/base/connection/GameSocket.hpp"
#include "gameplay/economy/rewards/CommonReward.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/rewards/GetExperience.hpp"
#include "gameplay/economy/rewards/GetRandomBox.hpp"
#include "gameplay/economy/rewards/RewardProxy.hpp"

namespace gameplay {

namespace {

/// The script step "collect rewards". It is done when the run of stages is over.
bool CollectRewards(engine::Script::Context& context) {
  constexpr float kTimeout = 90;  // s; a run with experience, level-ups and boxes is long
  context.timeout = kTimeout;
  for (const char* path : {"CommonRewardPanel/TapToCollect_Button", "GetExperiencePanel/Continue_Button"}) {
    const auto* button = engine::UiQuery::Find<engine::Button>(framework::GameWorld(), path, context.actual);
    if (button && button->IsInteractable()) button->onClick();
  }
  if (GameSocket::Instance().IsAwaiting()) return false;  // the rewards may still be on their way
  return context.frame > 0 && !CommonRewardManager::Instance().IsShowingReward;
}

}  // namespace

void RegisterEconomyRewards(FeatureList& features) {
  features.Provide<RewardProxy, CommonRewardModule, GetExperienceModule, GetRandomBoxModule>();
  features.ProvideManager<CommonRewardManager>("CommonRewardManager");
  features.OnGameStart([](engine::Host& host) {
    host.GetScript().Add(
        {"collect rewards", "", "presses Collect and Continue until all stages are over", 0, CollectRewards});
  });
}

}  // namespace gameplay
