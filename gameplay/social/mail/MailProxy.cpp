/*
 * Sends mail changes to the server and handles the mail messages that come back. Answers and
 * pushes both pass through OnMail, which shows a banner for new mail and then tells the panels to
 * redraw.
 */
#include "gameplay/social/mail/MailProxy.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"

namespace gameplay {

static void OnMail(const protocol::Mail_Server2Client& answer) {
  // A failed answer, or one without a mail, causes neither banner nor refresh.
  if (!ServerProxyBase::Succeeded(answer) || !answer.has_mailinfo()) return;
  const records::MailInfo& mail = answer.mailinfo();
  if (mail.state() == records::New) {
    const auto check = [] { framework::Send(framework::PanelMessageID::MailPanel_Open); };
    const auto dismiss = [] {};  // gives the banner its second button
    framework::PopupMessageManager::Instance().ShowFloatNotification(
        framework::FloatNotificationType::NewMail, mail.title(), mail.content(), check, "CHECK", dismiss);
  }
  framework::Send(framework::GamePlayMessageID::RefreshMail);
}

void MailProxy::AddListener() {
  ListenToPush<protocol::Mail_Server2Client>(OnMail);
}

void MailProxy::OperateMail(uint64_t mailID, records::MailState state, framework::Callback onSuccess) {
  protocol::Mail_Client2Server request;
  request.set_mailid(mailID);
  request.set_state(state);
  Request<protocol::Mail_Server2Client>(request, [onSuccess = std::move(onSuccess)](const auto& answer) {
    // OnMail goes first, so RefreshMail is sent before `onSuccess` starts anything such as the
    // reward display.
    OnMail(answer);
    if (Succeeded(answer) && onSuccess) onSuccess();
  });
}

}  // namespace gameplay
