/*
 * Registers the mail proxy and the modules of the two mail panels.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/social/mail/MailPanels.hpp"
#include "gameplay/social/mail/MailProxy.hpp"

namespace gameplay {

void RegisterSocialMail(FeatureList& features) {
  features.Provide<MailProxy, MailModule, MailDetailModule>();
}

}  // namespace gameplay
