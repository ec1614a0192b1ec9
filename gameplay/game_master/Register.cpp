/*
 * Registers the game master's component type, a named starter for it and its three panel modules.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/game_master/GMInfoPanel.hpp"
#include "gameplay/game_master/GameMasterManager.hpp"
#include "gameplay/game_master/GameMasterPanel.hpp"
#include "gameplay/game_master/SerializeInfoPanel.hpp"

namespace gameplay {

void RegisterGameMaster(FeatureList& features) {
  features.AddComponents<GameMasterManager>();
  // The starter drops the returned instance, as the call itself is what counts.
  features.ProvideStarter("GameMasterManager", [] { GameMasterManager::Instance(); });
  features.Provide<GameMasterModule, SerializeInfoModule, GMInfoModule>();
}

}  // namespace gameplay
