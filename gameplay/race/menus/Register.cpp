/*
 * Registers the modules of the race menus with the feature list. DashboardButton is added
 * separately, as a component rather than a module.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/menus/Dashboard.hpp"
#include "gameplay/race/menus/DashboardButton.hpp"
#include "gameplay/race/menus/HUDMenu.hpp"
#include "gameplay/race/menus/RacePause.hpp"

namespace gameplay {

void RegisterRaceMenus(FeatureList& features) {
  features.Provide<HUDMenuModule, RacePauseModule, DashboardModule>();
  features.AddComponents<DashboardButton>();
}

}  // namespace gameplay
