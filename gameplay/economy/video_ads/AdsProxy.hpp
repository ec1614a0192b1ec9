#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

/// Reports a watched video. The server counts it and pushes the reward before it answers. Its answer also comes
/// unasked, when an offer with a daily limit was bought for something else.
class AdsProxy : public ServerProxy<AdsProxy> {
 public:
  void AddListener() override { ListenToPush<protocol::AddAdsWatchCount_Server2Client>(); }
  void AddAdsWatchCount(records::ConsumeModuleType moduleType, int associatedConfigID,
                        framework::Callback successCallback, FailureCallback failedCallback) {
    protocol::AddAdsWatchCount_Client2Server request;
    request.set_consumemoduletype(static_cast<int>(moduleType));
    request.set_associatedconfigid(associatedConfigID);
    Request(request,
            Outcome<protocol::AddAdsWatchCount_Server2Client>(std::move(successCallback), std::move(failedCallback)));
  }
};

}  // namespace gameplay
