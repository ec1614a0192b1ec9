#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Claims the reward for having shared something.
class ShareProxy : public ServerProxy<ShareProxy> {
 public:
  void SendClaimShareReward(int shareID, framework::BoolCallback callback) {
    protocol::Share_Client2Server request;
    request.set_shareid(shareID);
    Request(request, Outcome<protocol::Share_Server2Client>(std::move(callback)));
  }
};

}  // namespace gameplay
