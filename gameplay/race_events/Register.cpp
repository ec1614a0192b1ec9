/*
 * Puts the race event model and the track model on the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race_events/RaceEventModel.hpp"

namespace gameplay {

void RegisterRaceEvents(FeatureList& features) {
  features.Provide<RaceEventModel, TrackModel>();
}

}  // namespace gameplay
