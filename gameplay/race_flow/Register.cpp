#include "gameplay/FeatureList.hpp"
#include "gameplay/race_flow/PlayersRace.hpp"
#include "gameplay/race_flow/RaceMiniMapComponent.hpp"
#include "gameplay/race_flow/RaceProxy.hpp"
#include "gameplay/race_flow/RaceScenePlayer.hpp"
#include "gameplay/race_flow/RaceSceneSystem.hpp"
#include "gameplay/race_flow/RaceSettlementSystem.hpp"
#include "gameplay/scenes/GamePlaySceneSystem.hpp"

namespace gameplay {

void RegisterRaceFlow(FeatureList& features) {
  features.Provide<RaceProxy, RaceSceneSystem, RaceSettlementSystem>();
  features.AddComponents<RaceScenePlayer, MiniMapShape>();
  features.OnGameStart([](engine::Host&) {
    static PlayersRace race;  // has no state
    framework::GameWorld().Provide(static_cast<vehicle_sim::RaceGame&>(race));
  });
  // The way out after a scene that couldn't be loaded, which may have been a track.
  features.ProvideStarter("EnterGamePlayScene", [] {
    RaceSceneSystem::Instance().DisposeScene();
    GamePlaySceneSystem::Instance().EnterGamePlayScene(true);
  });
}

}  // namespace gameplay
