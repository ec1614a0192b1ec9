#include "gameplay/FeatureList.hpp"
#include "gameplay/main_menu/MainMenuModel.hpp"

namespace gameplay {

void RegisterMainMenu(FeatureList& features) {
  features.Provide<MainMenuModel>();
}

}  // namespace gameplay
