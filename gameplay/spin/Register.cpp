#include "gameplay/FeatureList.hpp"
#include "gameplay/spin/Spin.hpp"
#include "gameplay/spin/SpinModel.hpp"
#include "gameplay/spin/SpinProxy.hpp"

namespace gameplay {

void RegisterSpin(FeatureList& features) {
  features.Provide<SpinModel, SpinProxy, SpinModule>();
}

}  // namespace gameplay
