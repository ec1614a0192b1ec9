#include "gameplay/FeatureList.hpp"
#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"
#include "gameplay/race/flow/PlayersRace.hpp"
#include "gameplay/race/flow/RaceMiniMapComponent.hpp"
#include "gameplay/race/flow/RaceProxy.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceScenePlayer.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/race/flow/RaceSettlementSystem.hpp"

namespace gameplay {

void RegisterRaceFlow(FeatureList& features) {
  features.Provide<RaceSceneModel, RaceProxy, RaceSceneSystem, RaceSettlementSystem>();
  features.AddComponents<RaceScenePlayer, VehicleOdometerPart, MiniMapShape>();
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
