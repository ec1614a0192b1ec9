/*
 * Registers the models for items, player levels and login gifts with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/items/ItemModel.hpp"
#include "gameplay/items/LevelModel.hpp"
#include "gameplay/items/LoginGiftModel.hpp"

namespace gameplay {

void RegisterItems(FeatureList& features) {
  features.Provide<ItemModel, LevelModel, LoginGiftModel>();
}

}  // namespace gameplay
