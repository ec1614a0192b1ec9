#include "gameplay/FeatureList.hpp"
#include "gameplay/economy/item_info/ItemInfoPanel.hpp"

namespace gameplay {

void RegisterEconomyItemInfo(FeatureList& features) {
  features.Provide<ItemInfoModule>();
}

}  // namespace gameplay
