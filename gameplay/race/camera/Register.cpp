/*
 * Registers the race camera's component, with its step in the second group.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"

namespace gameplay {

void RegisterRaceCamera(FeatureList& features) {
  features.AddComponents<QVS_Camera>(StepOrder::Second);
}

}  // namespace gameplay
