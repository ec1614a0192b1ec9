#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// The two check-in requests. Their answers replace the check-in record whatever the result.
class CheckInProxy : public ServerProxy<CheckInProxy> {
 public:
  /// Lets the server choose today's reward groups, which restarts a streak that is broken or complete.
  void GetCheckInGroupID(framework::Callback successCallback, FailureCallback failedCallback = {});
  void SendCheckIn();  ///< reports to CheckInModel
};

}  // namespace gameplay
