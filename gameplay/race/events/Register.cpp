#include "gameplay/FeatureList.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"

namespace gameplay {

void RegisterRaceEvents(FeatureList& features) {
  features.Provide<RaceEventModel, TrackModel>();
}

}  // namespace gameplay
