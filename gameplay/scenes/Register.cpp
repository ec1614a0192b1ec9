/*
 * Registers the launch system and the gameplay scene system, and a starter by which the splash can
 * be shown.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/scenes/GamePlayLaunchSystem.hpp"
#include "gameplay/scenes/GamePlaySceneSystem.hpp"

namespace gameplay {

void RegisterScenes(FeatureList& features) {
  features.Provide<GamePlayLaunchSystem, GamePlaySceneSystem>();
  features.ProvideStarter("ShowSplash", [] { GamePlayLaunchSystem::Instance().ShowSplash(); });
}

}  // namespace gameplay
