#pragma once
#include "gameplay/race/flow/IRaceSceneComponent.hpp"

namespace gameplay {

/// Does behind the loading screen what would otherwise stall a frame of the race: it loads the assets that are first
/// used on the way, and warms up the renderer.
class RacePreloadComponent : public IRaceSceneComponent {
 public:
  void InitEntity() override;
  void Update(float deltaTime) override;

 private:
  int updates_ = 0;
};

}  // namespace gameplay
