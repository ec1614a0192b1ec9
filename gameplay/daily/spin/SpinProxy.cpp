/*
 * Sends a spin request for a group and a bet, and passes the outcome to the caller's callbacks.
 */
#include "gameplay/daily/spin/SpinProxy.hpp"

#include "gameplay/daily/spin/SpinModel.hpp"

namespace gameplay {

void SpinProxy::SendSpinRequest(int spinGroupID, int spinBetConfigID, framework::Callback successCallback,
                                FailureCallback failedCallback) {
  protocol::Spin_Client2Server request;
  request.set_groupid(spinGroupID);
  request.set_spinbetid(spinBetConfigID);
  using Answer = protocol::Spin_Server2Client;
  const Handler<Answer> report = Outcome<Answer>(std::move(successCallback), std::move(failedCallback));
  Request<Answer>(request, [report](const Answer& answer) {
    // A failed answer leaves the reel as it was. A successful one rebuilds it before report runs,
    // so a callback that starts the animation finds the new cells.
    if (Succeeded(answer)) SpinModel::Instance().SetResultConfigID(answer.spinid());
    report(answer);
  });
}

}  // namespace gameplay
