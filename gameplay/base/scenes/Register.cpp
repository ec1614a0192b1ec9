#include "gameplay/FeatureList.hpp"
#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"

namespace gameplay {

void RegisterBaseScenes(FeatureList& features) {
  features.Provide<GamePlaySceneSystem>();
}

}  // namespace gameplay
