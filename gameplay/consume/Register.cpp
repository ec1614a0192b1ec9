#include "gameplay/FeatureList.hpp"
#include "gameplay/consume/ConsumeModel.hpp"
#include "gameplay/consume/ConsumeProxy.hpp"
#include "gameplay/consume/OutOfProperty.hpp"
#include "gameplay/consume/OutOfPropertyModel.hpp"

namespace gameplay {

void RegisterConsume(FeatureList& features) {
  features.Provide<ConsumeModel, OutOfPropertyModel, ConsumeProxy, OutOfPropertyModule, OutOfPropertyPackModule>();
}

}  // namespace gameplay
