/*
 * Registers the modules of the HUD menu, the pause menu and the dashboard, and adds the
 * dashboard's button as a component.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race_menus/Dashboard.hpp"
#include "gameplay/race_menus/DashboardButton.hpp"
#include "gameplay/race_menus/HUDMenu.hpp"
#include "gameplay/race_menus/RacePause.hpp"

namespace gameplay {

void RegisterRaceMenus(FeatureList& features) {
  features.Provide<HUDMenuModule, RacePauseModule, DashboardModule>();
  features.AddComponents<DashboardButton>();
}

}  // namespace gameplay
