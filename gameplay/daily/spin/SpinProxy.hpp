#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

class SpinProxy : public ServerProxy<SpinProxy> {
 public:
  /// On success, SpinModel has the result before the callback runs. The prize arrives as a reward push.
  void SendSpinRequest(int spinGroupID, int spinBetConfigID, framework::Callback successCallback,
                       FailureCallback failedCallback);
};

}  // namespace gameplay
