#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Deletes the player's account, after asking once more. The game quits when the server has answered.
class AccountProxy : public ServerProxy<AccountProxy> {
 public:
  void SendDeleteAccountRequest();
};

}  // namespace gameplay
