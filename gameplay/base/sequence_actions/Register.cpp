#include "gameplay/FeatureList.hpp"
#include "gameplay/base/sequence_actions/SequenceActionManager.hpp"

namespace gameplay {

void RegisterBaseSequenceActions(FeatureList& features) {
  features.ProvideManager<SequenceActionManager>("SequenceActionManager");
}

}  // namespace gameplay
