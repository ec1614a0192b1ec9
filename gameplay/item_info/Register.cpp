/*
 * Registers the item info screen's module with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/item_info/ItemInfoPanel.hpp"

namespace gameplay {

void RegisterItemInfo(FeatureList& features) {
  features.Provide<ItemInfoModule>();
}

}  // namespace gameplay
