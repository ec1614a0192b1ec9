/*
 * Tells the server that a race starts and how it ended, and leads each answer to one of two
 * callbacks. StartRace hands the server's sequence ID to its caller, and FinishRace sends such an
 * ID along with the result. A refusal passes the server's error text to the failure callback.
 */
#include "gameplay/race/flow/RaceProxy.hpp"

#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

void RaceProxy::StartRace(int raceEventID, int vehicleID, bool isQuickRace, std::function<void(uint64_t)> onSuccess,
                          FailureCallback onFailure) {
  protocol::StartRace_Client2Server request;
  request.set_raceeventid(raceEventID);
  request.set_vehicleid(vehicleID);
  request.set_isquickrace(isQuickRace);
  Request<protocol::StartRace_Server2Client>(request, [onSuccess, onFailure](const auto& answer) {
    if (!Succeeded(answer)) return onFailure(answer.errormessage());
    onSuccess(answer.sequenceid());
  });
}

void RaceProxy::FinishRace(uint64_t sequenceID, const records::RaceEventInfo& result, framework::Callback onSuccess,
                           FailureCallback onFailure) {
  protocol::FinishRace_Client2Server request;
  request.set_sequenceid(sequenceID);
  request.set_raceresulttime(result.raceresulttime());
  request.set_raceresultrank(result.raceresultrank());
  request.set_averagespeed(result.averagespeed());
  request.set_finishlinespeed(result.finishlinespeed());
  // Read from the model at the time of the call, not from `result`, so the request has to be made
  // before RaceSceneModel::Flush sets the count to 0.
  request.set_collisioncount(RaceSceneModel::Instance().CurrentRaceCollisionCount);
  const auto onAnswer = [onSuccess, onFailure](const protocol::FinishRace_Server2Client& answer) {
    if (!Succeeded(answer)) return onFailure(answer.errormessage());
    onSuccess();
    // The local save follows onSuccess, so that callback can't yet count on the new record. An
    // answer without event info leaves the local one as it is.
    if (answer.has_currentraceeventinfo())
      RaceEventModel::Instance().SaveRaceEventInfoToLocal(answer.currentraceeventinfo());
  };
  Request<protocol::FinishRace_Server2Client>(request, onAnswer, {OnLinkLoss::Resend});
}

}  // namespace gameplay
