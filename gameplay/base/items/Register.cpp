/*
 * Adds the item, level and login gift models to the feature list in a single call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/base/items/ItemModel.hpp"
#include "gameplay/base/items/LevelModel.hpp"
#include "gameplay/base/items/LoginGiftModel.hpp"

namespace gameplay {

void RegisterBaseItems(FeatureList& features) {
  features.Provide<ItemModel, LevelModel, LoginGiftModel>();
}

}  // namespace gameplay
