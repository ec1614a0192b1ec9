#pragma once
#include <string>

#include "gameplay/race/flow/IRaceSceneComponent.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

class RaceCameraComponent;
class RaceMiniMapComponent;
class RaceQVCComponent;

/// Runs a race track: loads it, hosts the race's components, passes every race event to them, opens and closes the HUD,
/// and leads back to the world. The only writer of RaceSceneModel's state.
class RaceSceneSystem : public SceneSystem<IRaceSceneComponent>, public framework::Singleton<RaceSceneSystem> {
 public:
  void AddListener() override;
  void Update(float deltaTime) override;

  /// Races RaceSceneModel's event with its car.
  void EnterRaceScene(records::SceneID scene, bool isFreeDrive);
  void ExitRaceScene();
  void DisposeScene();
  /// The race can't be set up: tells the player and leaves.
  void AbortRace(const std::string& reason);

  void RaceStart();
  void OnPauseClick();  ///< during the countdown, the race pauses as it starts
  void PauseRacing();   ///< RacePause and the pause screen; only while racing
  void RacePause();
  void RaceResume();
  void SelfFinishRace();
  void OnVideoQualityChanged() { ForEachComponent(&IRaceSceneComponent::OnVideoQualityChanged); }

  void OpenAllRacingRelatedPanel();
  void CloseAllRacingRelatedPanel();

  // The game doesn't use these yet.
  void RaceReady();
  void AllFinishRace() { ForEachComponent(&IRaceSceneComponent::OnAllFinishRace); }

 private:
  void OnRaceSceneLoadFinish();
  void OnApplicationPause();
  void OnApplicationResume() { isUnattended_ = false; }
  void OnSceneExit() override { ForEachComponent(&IRaceSceneComponent::OnSceneReadyToDispose); }

  bool isUnattended_ = false;   ///< in the background: pauses as soon as it races
  bool isPauseWanted_ = false;  ///< by the player during the countdown, or for a question that covers the road
};

}  // namespace gameplay
