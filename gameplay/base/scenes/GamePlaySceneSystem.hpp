#pragma once
#include "gameplay/base/scenes/SceneSystem.hpp"

namespace gameplay {

class IGamePlaySceneComponent : public SceneComponent {
 public:
  virtual void OnLeaveGamePlayScene() {}
};

/// Runs the world scene, where the main menu is, and its music.
class GamePlaySceneSystem : public SceneSystem<IGamePlaySceneComponent>,
                            public framework::Singleton<GamePlaySceneSystem> {
 public:
  void EnterGamePlayScene(bool needOpenMainMenu, framework::Callback loadSceneFinishCallback = {});

 private:
  void OnSceneLoadFinish();
  void OnSceneExit() override { ForEachComponent(&IGamePlaySceneComponent::OnLeaveGamePlayScene); }
};

}  // namespace gameplay
