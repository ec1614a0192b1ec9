#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Registers an account with a check code that is sent by mail. Screens go through LoginManager, which connects first.
class RegisterProxy : public ServerProxy<RegisterProxy> {
 public:
  void SendAccountRegister(const std::string& account, const std::string& passwordMD5);
  void SendConfirmRegister(const std::string& account, const std::string& passwordMD5, const std::string& checkCode);
  void SendResendCheckCodeRequest(const std::string& account);
};

}  // namespace gameplay
