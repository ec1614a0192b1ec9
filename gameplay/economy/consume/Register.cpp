#include "gameplay/FeatureList.hpp"
#include "gameplay/economy/consume/ConsumeModel.hpp"
#include "gameplay/economy/consume/ConsumeProxy.hpp"
#include "gameplay/economy/consume/OutOfProperty.hpp"
#include "gameplay/economy/consume/OutOfPropertyModel.hpp"

namespace gameplay {

void RegisterEconomyConsume(FeatureList& features) {
  features.Provide<ConsumeModel, OutOfPropertyModel, ConsumeProxy, OutOfPropertyModule, OutOfPropertyPackModule>();
}

}  // namespace gameplay
