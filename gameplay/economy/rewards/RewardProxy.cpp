/*
 * Passes the server's reward messages, pushed or asked for, on to CommonRewardManager. A message
 * that doesn't succeed stops here.
 */
#include "gameplay/economy/rewards/RewardProxy.hpp"

#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"

namespace gameplay {

void RewardProxy::AddListener() {
  ListenToPush<protocol::ShowReward_Server2Client>([](const auto& push) {
    if (Succeeded(push)) CommonRewardManager::Instance().OnReceiveShowReward(push);
  });
}

// The answer goes to the manager, not the caller, who gets no callback and doesn't learn of a
// failure.
void RewardProxy::SendAskReward(records::AddPropertyReason reason) {
  protocol::AskReward_Client2Server request;
  request.set_userid(CurrentPlayer().id());
  request.set_reason(reason);
  Request<protocol::AskReward_Server2Client>(request, [](const auto& answer) {
    if (Succeeded(answer)) CommonRewardManager::Instance().OnAskRewardResponse(answer);
  });
}

}  // namespace gameplay
