/*
 * Runs the three steps of a registration: ask for an account, confirm it with the check code, and
 * have the code sent again. Results of the first and last step go out as bus messages for the
 * screens, while a confirmed registration goes straight on to a login through LoginManager. The
 * handlers keep no state, so the account and password hash are passed in anew for the
 * confirmation.
 */
#include "gameplay/account/session/RegisterProxy.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/account/session/LoginProxy.hpp"

namespace gameplay {

namespace {

// The register and confirm messages are separate protobuf types with the same setters, hence a
// template. Inside it, Request is the message type, not the proxy's method of that name.
template <class Request>
Request RegistrationOf(const std::string& account, const std::string& passwordMD5) {
  Request request;
  request.set_registertype(records::Account);
  request.set_account(account);
  request.set_passwordmd5(passwordMD5);
  *request.mutable_platformdata() = LoginProxy::GetDeviceData();
  return request;
}

void OnRegisterResponse(const protocol::Register_Server2Client& answer) {
  if (ServerProxyBase::Succeeded(answer)) return framework::Send(framework::GamePlayMessageID::RegisterSuccess);
  // Only an error or a lost link is reported as a failure. Another code, such as
  // NeedUpdatePackage, ends here without a popup or a message.
  if (answer.commandresult() != records::Error && !ServerProxyBase::WasLost(answer)) return;
  framework::PopupMessageManager::Instance().ShowWarning("ERROR", answer.errormessage());
  framework::Send(framework::GamePlayMessageID::RegisterFailed);
}

void OnConfirmRegisterResponse(const protocol::ConfirmRegister_Server2Client& answer) {
  framework::PopupMessageManager& popups = framework::PopupMessageManager::Instance();
  // Lost links are sorted out before the switch, which therefore sees only codes that the server
  // really sent.
  if (answer.commandresult() == records::Error || ServerProxyBase::WasLost(answer))
    return popups.ShowWarning("ERROR", answer.errormessage());
  // Unlike the dialog after a login, keeping here starts a login of the current account, since so
  // far only the registration was answered.
  const auto onKeepLogin = [](bool keep) {
    if (keep)
      LoginManager::Instance().LoginCurrentAccount();
    else
      framework::PopupMessageManager::Instance().ShowTip("Login Canceled");
  };
  switch (answer.commandresult()) {
    case records::Success: return LoginManager::Instance().LoginCurrentAccount();
    case records::NeedUpdatePackage: return LoginManager::Instance().ShowUpgradePopup();
    case records::AccountLoginInAtOtherDevice:
      return popups.ShowDialog(
          "Warning", "You Account Just Login in at other device, If it is not you, try contact us for further help.",
          onKeepLogin, "Keep Login", "Cancel");
    default: return;
  }
}

void OnResendCheckCodeResponse(const protocol::ResendCheckCode_Server2Client& answer) {
  // Whatever is not a success shows the same short tip; the success message is held back then, so
  // its listeners don't react to a code that was not sent.
  const bool isSent = ServerProxyBase::Succeeded(answer);
  framework::PopupMessageManager::Instance().ShowTip(isSent ? "Check-Code Sent" : "Error");
  if (isSent) framework::Send(framework::GamePlayMessageID::ResendCheckCodeSuccess);
}

}  // namespace

void RegisterProxy::SendAccountRegister(const std::string& account, const std::string& passwordMD5) {
  const auto request = RegistrationOf<protocol::Register_Client2Server>(account, passwordMD5);
  Request<protocol::Register_Server2Client>(request, OnRegisterResponse);
}

void RegisterProxy::SendConfirmRegister(const std::string& account, const std::string& passwordMD5,
                                        const std::string& checkCode) {
  // Not const, unlike the request above, because the check code is still to be added.
  auto request = RegistrationOf<protocol::ConfirmRegister_Client2Server>(account, passwordMD5);
  request.set_checkcode(checkCode);
  Request<protocol::ConfirmRegister_Server2Client>(request, OnConfirmRegisterResponse);
}

void RegisterProxy::SendResendCheckCodeRequest(const std::string& account) {
  protocol::ResendCheckCode_Client2Server request;
  request.set_account(account);
  Request<protocol::ResendCheckCode_Server2Client>(request, OnResendCheckCodeResponse);
}

}  // namespace gameplay
