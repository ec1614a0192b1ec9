/*
 * Sends achievement counts and reward claims to the server, and rebuilds the model's list of
 * unfinished tiers when the server pushes a new state. Driven distance arrives as a race message
 * and is passed on as a count for the mileage type; other counts and claims enter through the two
 * send methods.
 */
#include "gameplay/daily/achievements/AchievementProxy.hpp"

#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/daily/achievements/AchievementModel.hpp"
#include "gameplay/race/flow/RaceMessageID.hpp"

namespace gameplay {

void AchievementProxy::AddListener() {
  ListenToPush<protocol::SyncAchievementInfo_Server2Client>([](const auto& push) {
    // The list is derived from the record and doesn't follow it by itself.
    if (Succeeded(push)) AchievementModel::Instance().UpdateInProgressAchievementConfigList();
  });
  framework::Listen<&AchievementProxy::OnDistanceDriven>(RaceMessageID::DistanceDriven, this);
}

void AchievementProxy::OnDistanceDriven(const framework::MessageParams& parameters) {
  // With an empty callback nobody here reacts to a failure, so this feed asks for Resend in place
  // of the default Fail.
  SendFeedRequest(static_cast<int>(records::AchievementType::TotalMileage), parameters.GetData<int64_t>(0), {},
                  OnLinkLoss::Resend);
}

void AchievementProxy::SendFeedRequest(int type, int64_t amount, framework::BoolCallback responseCallback,
                                       OnLinkLoss onLinkLoss) {
  protocol::AchievementConditionFeed_Client2Server request;
  request.set_userid(CurrentPlayer().id());
  request.set_achievementtype(type);
  request.set_achievementconditionfeedcount(amount);
  using Answer = protocol::AchievementConditionFeed_Server2Client;
  Request<Answer>(request, Outcome<Answer>(std::move(responseCallback)), {onLinkLoss});
}

void AchievementProxy::SendClaimRequest(int type, framework::Callback responseCallback) {
  protocol::ClaimAchievementReward_Client2Server request;
  request.set_userid(CurrentPlayer().id());
  request.set_achievementtype(type);
  // The callback is called without a test for an empty one, so callers have to pass one.
  Request<protocol::ClaimAchievementReward_Server2Client>(
      request, [responseCallback = std::move(responseCallback)](const auto&) { responseCallback(); });
}

}  // namespace gameplay
