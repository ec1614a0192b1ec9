#pragma once
#include "gameplay/base/scenes/SceneSystem.hpp"

namespace gameplay {

class IRaceSettlementComponent : public SceneComponent {
 public:
  virtual void OnLeaveRaceSettlement() {}
};

/// Runs the scene behind a race's results.
class RaceSettlementSystem : public SceneSystem<IRaceSettlementComponent>,
                             public framework::Singleton<RaceSettlementSystem> {
 public:
  /// `closeSceneCallback` runs when the player closes the settlement screen.
  void EnterRaceSettlement(framework::Callback closeSceneCallback, framework::Callback loadFinishCallback = {});

 private:
  void OnSceneExit() override { ForEachComponent(&IRaceSettlementComponent::OnLeaveRaceSettlement); }
};

}  // namespace gameplay
