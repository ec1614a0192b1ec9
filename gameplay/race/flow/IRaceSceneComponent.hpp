#pragma once
#include "gameplay/base/scenes/SceneSystem.hpp"

namespace gameplay {

/// One concern of a race. RaceSceneSystem makes them for each race and tells them its events.
class IRaceSceneComponent : public SceneComponent {
 public:
  virtual void OnRaceReady() {}
  virtual void OnRaceStart() {}
  virtual void OnRacePause() {}
  virtual void OnRaceResume() {}
  virtual void OnSelfFinishRace() {}
  virtual void OnAllFinishRace() {}
  virtual void OnVideoQualityChanged() {}
  virtual void OnSceneReadyToDispose() {}  ///< once, however the track is left
};

}  // namespace gameplay
