#include "gameplay/FeatureList.hpp"
#include "gameplay/store/Store.hpp"
#include "gameplay/store/StoreModel.hpp"

namespace gameplay {

void RegisterStore(FeatureList& features) {
  features.Provide<StoreModel, StoreModule>();
}

}  // namespace gameplay
