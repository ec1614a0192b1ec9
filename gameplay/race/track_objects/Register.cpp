/*
 * Registers the reverb zone as a component with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/track_objects/AudioReverbAreaObject.hpp"

namespace gameplay {

void RegisterRaceTrackObjects(FeatureList& features) {
  features.AddComponents<AudioReverbAreaObject>();
}

}  // namespace gameplay
