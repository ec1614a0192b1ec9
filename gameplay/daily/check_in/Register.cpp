/*
 * Registers the check-in model, its server proxy and its screen module in one call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/daily/check_in/CheckIn.hpp"
#include "gameplay/daily/check_in/CheckInProxy.hpp"

namespace gameplay {

void RegisterDailyCheckIn(FeatureList& features) {
  features.Provide<CheckInModel, CheckInProxy, CheckInModule>();
}

}  // namespace gameplay
