#include "gameplay/FeatureList.hpp"
#include "gameplay/menu/main_menu/CurrencyBar.hpp"
#include "gameplay/menu/main_menu/MainMenu.hpp"

namespace gameplay {

void RegisterMenuMainMenu(FeatureList& features) {
  features.Provide<MainMenuModule, PropertyModule>();
}

}  // namespace gameplay
