#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Changes the state of a mail, and announces new ones. Every change sends "RefreshMail".
class MailProxy : public ServerProxy<MailProxy> {
 public:
  void AddListener() override;
  void OperateMail(uint64_t mailID, records::MailState state, framework::Callback onSuccess = {});
};

}  // namespace gameplay
