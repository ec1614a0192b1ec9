#pragma once
#include "gameplay/connection/ServerProxy.hpp"

namespace gameplay {

/// Requests that change the player's friends.
class FriendProxy : public ServerProxy<FriendProxy> {
 public:
  void SendFriendDelete(uint64_t toUserID);
};

}  // namespace gameplay
