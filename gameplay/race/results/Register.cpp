/*
 * Registers the modules of the finish banner and of the results screen with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/results/FinishRace.hpp"
#include "gameplay/race/results/Settlement.hpp"

namespace gameplay {

void RegisterRaceResults(FeatureList& features) {
  features.Provide<FinishRaceModule, SettlementModule>();
}

}  // namespace gameplay
