/*
 * Registers the spin model, its server proxy and its screen module in one call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/daily/spin/Spin.hpp"
#include "gameplay/daily/spin/SpinModel.hpp"
#include "gameplay/daily/spin/SpinProxy.hpp"

namespace gameplay {

void RegisterDailySpin(FeatureList& features) {
  features.Provide<SpinModel, SpinProxy, SpinModule>();
}

}  // namespace gameplay
