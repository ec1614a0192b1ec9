/*
 * Sends the two check-in requests for the current player and passes their outcome on. The group
 * request reports to its caller's callbacks, while the check-in itself reports to CheckInModel.
 */
#include "gameplay/daily/check_in/CheckInProxy.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/daily/check_in/CheckInModel.hpp"

namespace gameplay {

void CheckInProxy::GetCheckInGroupID(framework::Callback successCallback, FailureCallback failedCallback) {
  protocol::GetCheckInGroupID_Client2Server request;
  request.set_userid(CurrentPlayer().id());
  using Answer = protocol::GetCheckInGroupID_Server2Client;
  Request<Answer>(request, Outcome<Answer>(std::move(successCallback), std::move(failedCallback)));
}

void CheckInProxy::SendCheckIn() {
  protocol::CheckIn_Client2Server request;
  request.set_userid(CurrentPlayer().id());
  Request<protocol::CheckIn_Server2Client>(request, [](const auto& answer) {
    // After a lost answer, too, the screen closes and shows what has arrived.
    if (!WasRefused(answer)) return CheckInModel::Instance().OnCheckInSuccess();
    // The model hears of the refusal only from the warning's callback, after the close message.
    // Without that report the finish callback would stay stored and never run for this attempt.
    framework::PopupMessageManager::Instance().ShowWarning("Error", answer.errormessage(), [] {
      framework::Send(framework::PanelMessageID::CheckInPanel_Close);
      CheckInModel::Instance().OnCheckInFailed();
    });
  });
}

}  // namespace gameplay
