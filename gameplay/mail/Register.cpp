/*
 * Registers the mail proxy with the mail list and detail modules.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/mail/MailPanels.hpp"
#include "gameplay/mail/MailProxy.hpp"

namespace gameplay {

void RegisterMail(FeatureList& features) {
  features.Provide<MailProxy, MailModule, MailDetailModule>();
}

}  // namespace gameplay
