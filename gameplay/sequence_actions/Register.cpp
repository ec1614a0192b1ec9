/*
 * Registers the manager of sequence actions under its own name.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/sequence_actions/SequenceActionManager.hpp"

namespace gameplay {

void RegisterSequenceActions(FeatureList& features) {
  features.ProvideManager<SequenceActionManager>("SequenceActionManager");
}

}  // namespace gameplay
