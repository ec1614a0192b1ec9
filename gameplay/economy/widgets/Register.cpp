/*
 * Registers MainMenuModel with the feature list, the only widget feature provided here.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/economy/widgets/MainMenuModel.hpp"

namespace gameplay {

void RegisterEconomyWidgets(FeatureList& features) {
  features.Provide<MainMenuModel>();
}

}  // namespace gameplay
