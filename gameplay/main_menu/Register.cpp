/*
 * Registers the main menu's model and module, together with the property bar's module.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/main_menu/CurrencyBar.hpp"
#include "gameplay/main_menu/MainMenu.hpp"
#include "gameplay/main_menu/MainMenuModel.hpp"

namespace gameplay {

void RegisterMainMenu(FeatureList& features) {
  features.Provide<MainMenuModel, MainMenuModule, PropertyModule>();
}

}  // namespace gameplay
