#include "gameplay/FeatureList.hpp"
#include "gameplay/check_in/CheckIn.hpp"
#include "gameplay/check_in/CheckInProxy.hpp"

namespace gameplay {

void RegisterCheckIn(FeatureList& features) {
  features.Provide<CheckInModel, CheckInProxy, CheckInModule>();
}

}  // namespace gameplay
