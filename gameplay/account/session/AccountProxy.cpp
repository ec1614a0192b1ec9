#include "gameplay/account/session/AccountProxy.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "platform/AnalyticsManager.hpp"
#include "platform/PlatformBridgeManager.hpp"

namespace gameplay {

using framework::AnalyticsEventConst;

static void OnDeleteAccountResponse(const protocol::DeleteAccount_Server2Client& answer) {
  if (ServerProxyBase::WasLost(answer)) return;  // the new login failed, perhaps because the account is gone
  const auto quit = [] { platform::PlatformBridgeManager::Instance().QuitApplication(); };
  framework::PopupMessageManager& popups = framework::PopupMessageManager::Instance();
  const bool isDeleted = ServerProxyBase::Succeeded(answer);
  platform::AnalyticsManager::Instance().SendEvent(isDeleted ? AnalyticsEventConst::DeleteAccountSuccess
                                                             : AnalyticsEventConst::DeleteAccountFailed);
  if (!isDeleted)
    return popups.ShowWarning("Account Deletion Failed", "Something just went wrong, Please try again later.", quit);
  LoginManager::Instance().ClearLoginHistory();
  popups.ShowWarning("Account Deletion Successful",
                     "Your account has been successfully deleted. Please click \"Confirm\" to exit the application.",
                     quit);
}

void AccountProxy::SendDeleteAccountRequest() {
  const auto onAnswer = [](bool confirmed) {
    if (!confirmed) return;
    platform::AnalyticsManager::Instance().SendEvent(AnalyticsEventConst::DeleteAccountRequest);
    protocol::DeleteAccount_Client2Server request;
    request.set_account(LoginManager::Instance().CurrentAccount);
    Request<protocol::DeleteAccount_Server2Client>(request, OnDeleteAccountResponse, {OnLinkLoss::Resend});
  };
  framework::PopupMessageManager::Instance().ShowDialog(
      "Deletion Reconfirm",
      "Please reconfirm your intention to delete your account. This operation will require an application restart to "
      "take effect.",
      onAnswer);
}

}  // namespace gameplay
