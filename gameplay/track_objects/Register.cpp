#include "gameplay/FeatureList.hpp"
#include "gameplay/track_objects/AudioReverbAreaObject.hpp"

namespace gameplay {

void RegisterTrackObjects(FeatureList& features) {
  features.AddComponents<AudioReverbAreaObject>();
}

}  // namespace gameplay
