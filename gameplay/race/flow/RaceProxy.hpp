#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// The two requests by which the server learns of a race.
class RaceProxy : public ServerProxy<RaceProxy> {
 public:
  void StartRace(int raceEventID, int vehicleID, bool isQuickRace, std::function<void(uint64_t sequenceID)> onSuccess,
                 FailureCallback onFailure);
  /// Outlasts a lost link: it fails only when the server refuses it, or when there will be no re-login.
  void FinishRace(uint64_t sequenceID, const records::RaceEventInfo& result, framework::Callback onSuccess,
                  FailureCallback onFailure);
};

}  // namespace gameplay
