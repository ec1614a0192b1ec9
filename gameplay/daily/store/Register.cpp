/*
 * Registers the store's model and its panel module with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/daily/store/Store.hpp"
#include "gameplay/daily/store/StoreModel.hpp"

namespace gameplay {

void RegisterDailyStore(FeatureList& features) {
  features.Provide<StoreModel, StoreModule>();
}

}  // namespace gameplay
