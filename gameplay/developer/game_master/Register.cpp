/*
 * Adds the game-master tools to the feature list: a manager component, a starter that calls the
 * manager's Instance once it runs, and three modules that are provided together.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/developer/game_master/GMInfoPanel.hpp"
#include "gameplay/developer/game_master/GameMasterManager.hpp"
#include "gameplay/developer/game_master/GameMasterPanel.hpp"
#include "gameplay/developer/game_master/SerializeInfoPanel.hpp"

namespace gameplay {

void RegisterDeveloperGameMaster(FeatureList& features) {
  features.AddComponents<GameMasterManager>();
  features.ProvideStarter("GameMasterManager", [] { GameMasterManager::Instance(); });
  features.Provide<GameMasterModule, SerializeInfoModule, GMInfoModule>();
}

}  // namespace gameplay
