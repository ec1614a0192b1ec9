/*
 * Registers the module of the start countdown with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/ready/RaceReady.hpp"

namespace gameplay {

void RegisterRaceReady(FeatureList& features) {
  features.Provide<RaceReadyModule>();
}

}  // namespace gameplay
